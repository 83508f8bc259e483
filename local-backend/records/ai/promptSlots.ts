import { collection } from '../../server/store.ts';

export interface PromptVersion {
  version: number;
  note: string;
  content: string;
  createdAt: string;
}

/** A piece of text that goes into the prompts of all characters. Its id is what the console calls `slotKey`. */
export interface PromptSlot {
  id: string;
  title: string;
  description: string;
  /** "private_chat", "group_chat", "wakeup" or "all". */
  injectionPoints: readonly string[];
  /** Names that stand in the text as {{name}}. */
  systemVariables: readonly string[];
  defaultContent: string;
  /** Newest first; that one is in force. */
  versions: readonly PromptVersion[];
  /** Made by staff. Only these can be switched off or moved; they follow the built-in ones. */
  isDynamic: boolean;
  enabled: boolean;
  sortOrder: number;
}

export const promptSlots = collection<PromptSlot>('prompt-slots');

export const contentInForce = (slot: PromptSlot): string => slot.versions[0]?.content ?? slot.defaultContent;

export const orderedSlots = (): PromptSlot[] =>
  promptSlots.all().toSorted((a, b) => Number(a.isDynamic) - Number(b.isDynamic) || a.sortOrder - b.sortOrder);

/** The slots that go into a prompt at this point, in their order. */
export const slotsAt = (point: 'private_chat' | 'group_chat' | 'wakeup'): PromptSlot[] =>
  orderedSlots().filter(
    ({ enabled, injectionPoints }) => enabled && injectionPoints.some((each) => each === point || each === 'all'),
  );
