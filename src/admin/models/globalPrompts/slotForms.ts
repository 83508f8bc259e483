import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import type { DynamicSlotSettings, GlobalPromptSlot } from '#core/api/admin/globalPrompts.ts';

export const GLOBAL_PROMPT_INJECTION_POINTS = labelTable({
  private_chat: '私聊',
  group_chat: '群聊',
  wakeup: '自主唤醒',
  all: '全部场景',
});

/** "all" never stands beside another point, and the points keep the order in which they were chosen. */
export function toggleInjectionPoint(points: readonly string[], pressed: string): string[] {
  if (pressed === 'all') return points.includes('all') ? [] : ['all'];
  const others = points.filter((point) => point !== 'all' && point !== pressed);
  return points.includes(pressed) ? others : [...others, pressed];
}

/** The settings of a dynamic slot as they are typed. */
export type SlotSettingsForm = Omit<DynamicSlotSettings, 'sortOrder'> & { sortOrder: string };

export const toSlotSettingsForm = (slot: GlobalPromptSlot): SlotSettingsForm => ({
  title: slot.title,
  description: slot.description,
  injectionPoints: slot.injectionPoints,
  sortOrder: String(slot.sortOrder),
});

/** The text of a slot, and a note on the change for the version history. */
export const toSlotTextForm = ({ content }: GlobalPromptSlot) => ({ content, note: '' });
export type SlotTextForm = ReturnType<typeof toSlotTextForm>;

export const areSettingsValid = ({ title, injectionPoints, sortOrder }: SlotSettingsForm): boolean =>
  title.trim() !== '' && injectionPoints.length > 0 && sortOrder !== '' && Number.isInteger(Number(sortOrder));
