import { asJson, localValue } from '#core/device/localValue.ts';
import { isRecord, oneOf, text, textOrNull, texts } from '#core/lib/read.ts';
import { BIRTH_HOUR_LABELS, type BirthHour, MBTI_DIMENSIONS } from './elements.ts';
import { buildBirthYearOptions, buildFortuneReading, type FortuneReading, type FortuneTab } from './fortune.ts';
import type { Birth } from './playSession.ts';
import { eachSoulmateField, type SoulmateEdits } from './soulmateFields.ts';
import type { SoulmateGender } from './soulmates.ts';

/** A change of the companion on its way to the service, and what to say should it not arrive. */
export interface SoulmateChange {
  instruction: string;
  failure: string;
}

export interface CampaignState extends Birth {
  screen: 'landing' | 'birth' | 'mbti' | 'loading' | 'result' | 'share';
  /** A letter or an empty text for each dimension. */
  mbti: readonly string[];
  reading: FortuneReading | null;
  tab: FortuneTab;
  gender: SoulmateGender;
  /** What the visitor has saved, by ability and gender. */
  edits: Readonly<Record<string, SoulmateEdits>>;
  /** What stands in the edit form while it is open. */
  typed: SoulmateEdits | null;
  sessionId: string | null;
  hasGeneratedDraft: boolean;
  /** The last change, until the service has it. */
  unsaved: SoulmateChange | null;
  isSyncing: boolean;
  tip: string;
}

export const newPlay = (): CampaignState => ({
  screen: 'landing',
  birthYear: String(buildBirthYearOptions().defaultYear),
  birthMonth: '',
  birthDay: '',
  birthHour: '',
  mbti: MBTI_DIMENSIONS.map(() => ''),
  reading: null,
  tab: 'fortune',
  gender: 'male',
  edits: {},
  typed: null,
  sessionId: null,
  hasGeneratedDraft: false,
  unsaved: null,
  isSyncing: false,
  tip: '',
});

export const readingOf = ({ birthYear, birthHour, mbti }: CampaignState): FortuneReading | null =>
  birthHour && mbti.every(Boolean)
    ? buildFortuneReading({ birthYear: Number(birthYear), birthHour, mbti: mbti.join('') })
    : null;

const hours = Object.keys(BIRTH_HOUR_LABELS) as BirthHour[];

const readEdits = (stored: unknown): SoulmateEdits =>
  eachSoulmateField((field) => (isRecord(stored) ? text(stored[field]) : ''));

/** A play that was left in the middle or at its end, ready to go on; null where nothing had been answered. */
function readPlay(stored: unknown): CampaignState | null {
  if (!isRecord(stored)) return null;
  const letters = texts(stored.mbti);
  const play: CampaignState = {
    ...newPlay(),
    birthYear: text(stored.birthYear),
    birthMonth: text(stored.birthMonth),
    birthDay: text(stored.birthDay),
    birthHour: oneOf(hours, stored.birthHour, ''),
    mbti: MBTI_DIMENSIONS.map((pair, row) => pair.find(({ letter }) => letter === letters[row])?.letter ?? ''),
    gender: oneOf(['male', 'female'], stored.gender, 'male'),
    edits: Object.fromEntries(
      Object.entries(isRecord(stored.edits) ? stored.edits : {}).map(([key, edits]) => [key, readEdits(edits)]),
    ),
    typed: stored.typed ? readEdits(stored.typed) : null,
    sessionId: textOrNull(stored.sessionId),
    hasGeneratedDraft: stored.hasGeneratedDraft === true,
    unsaved: isRecord(stored.unsaved)
      ? { instruction: text(stored.unsaved.instruction), failure: text(stored.unsaved.failure) }
      : null,
  };
  if (!play.birthMonth && !play.birthDay && !play.birthHour) return null;
  if (stored.screen === 'birth') return { ...play, screen: 'birth' };
  const reading = stored.screen === 'mbti' || stored.screen === 'loading' ? null : readingOf(play);
  return { ...play, reading, screen: reading ? 'result' : 'mbti' };
}

export const keptPlay = (slug: string) => localValue(`vesk:play:${slug}`, asJson(readPlay), null);
