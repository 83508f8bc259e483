import { isRecord } from '#core/lib/read.ts';

/** Whether the salon was opened as the first step of creating a character. */
export const isSalonEntryFlow = (state: unknown): boolean =>
  isRecord(state) && state.createCharacterFlow === 'xiaoli-entry';
