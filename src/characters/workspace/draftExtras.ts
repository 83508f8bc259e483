import { asJson, localValue } from '#core/device/localValue.ts';
import { fieldsOf, text, texts } from '#core/lib/read.ts';
import { amount, flag, shape } from '#core/lib/shape.ts';

const readWeights = (value: unknown): Record<string, number> =>
  Object.fromEntries(Object.entries(fieldsOf(value)).map(([voiceId, weight]) => [voiceId, amount(weight)]));

const readExtras = shape({
  publicIntro: text,
  storySeed: text,
  openingLine: text,
  selectedVoiceIds: texts,
  voiceMixWeights: readWeights,
  isPublic: flag,
  isBilingual: flag,
});

/** What belongs to a new character and has no place in the server's draft. */
export type DraftExtras = ReturnType<typeof readExtras>;

const noExtras = JSON.stringify(readExtras({}));

/** The device keeps them beside the id of their draft. A sign-out removes every key that begins like this one. */
const kept = localValue('create-char-draft-extras', asJson(shape({ draftId: text, extras: readExtras })), null);

export function readDraftExtras(draftId: string): Partial<DraftExtras> {
  const found = kept.get();
  return found?.draftId === draftId ? found.extras : {};
}

/** False when the device has no room for them. */
export function keepDraftExtras(draftId: string, values: DraftExtras): boolean {
  const extras = readExtras(values);
  if (JSON.stringify(extras) !== noExtras) return kept.set({ draftId, extras });
  kept.clear();
  return true;
}

export function forgetDraftExtras(isGone: (draftId: string) => boolean): void {
  const found = kept.get();
  if (found && isGone(found.draftId)) kept.clear();
}
