import { areNumbersValid } from '#admin/frame/widgets/areNumbersValid.ts';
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

export const toSlotSettingsForm = (slot: GlobalPromptSlot): DynamicSlotSettings => ({
  title: slot.title,
  description: slot.description,
  injectionPoints: slot.injectionPoints,
  sortOrder: slot.sortOrder,
});

/** The text of a slot, and a note on the change for the version history. */
export const toSlotTextForm = ({ content }: GlobalPromptSlot) => ({ content, note: '' });
export type SlotTextForm = ReturnType<typeof toSlotTextForm>;

export const areSettingsValid = (settings: DynamicSlotSettings): boolean =>
  settings.title.trim() !== '' && settings.injectionPoints.length > 0 && areNumbersValid(settings);
