import { text, texts } from '#core/lib/read.ts';
import { numberOrZero, flag, shape } from '#core/lib/shape.ts';

export const readGlobalPromptSlot = shape({
  slotKey: text,
  title: text,
  description: text,
  /** The text in force, and its version. */
  content: text,
  version: numberOrZero,
  customized: flag,
  injectionPoints: texts,
  systemVariables: texts,
  /** Made by staff. */
  isDynamic: flag,
  enabled: (value) => value !== false,
  sortOrder: numberOrZero,
});
export type GlobalPromptSlot = ReturnType<typeof readGlobalPromptSlot>;

export const readGlobalPromptVersion = shape({ version: numberOrZero, note: text, createdAt: text, content: text });
export type GlobalPromptVersion = ReturnType<typeof readGlobalPromptVersion>;

export type DynamicSlotSettings = Pick<GlobalPromptSlot, 'title' | 'description' | 'injectionPoints' | 'sortOrder'>;

export interface NewDynamicSlot extends Omit<DynamicSlotSettings, 'description'> {
  description?: string;
  content?: string;
  note?: string;
  enabled: boolean;
}
