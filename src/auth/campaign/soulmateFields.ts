import { type FortuneReading, buildSoulmateProfile, type SoulmateProfile } from './fortune.ts';
import type { SoulmateGender } from './soulmates.ts';

/** What a visitor may rewrite about the companion. */
export const SOULMATE_EDITABLE_FIELDS = [
  'core',
  'interests',
  'style',
  'relation',
  'meetReason',
  'relationshipType',
  'backstory',
  'extraRules',
] as const;

export type SoulmateField = (typeof SOULMATE_EDITABLE_FIELDS)[number];
export type SoulmateEdits = Readonly<Record<SoulmateField, string>>;

export const SOULMATE_FIELD_LABELS: SoulmateEdits = {
  core: '性格',
  interests: '兴趣爱好',
  style: '说话风格',
  relation: '与你的关系',
  meetReason: '认识原因',
  relationshipType: '当前关系',
  backstory: '经历',
  extraRules: '其他规则',
};

export const SOULMATE_FIELD_MAX_LENGTHS: Readonly<Record<SoulmateField, number>> = {
  core: 300,
  interests: 320,
  style: 520,
  relation: 360,
  meetReason: 240,
  relationshipType: 30,
  backstory: 900,
  extraRules: 300,
};

/** Makes a value for each editable field. */
export const eachSoulmateField = (valueOf: (field: SoulmateField) => string): SoulmateEdits =>
  Object.fromEntries(SOULMATE_EDITABLE_FIELDS.map((field) => [field, valueOf(field)])) as SoulmateEdits;

export const hasSoulmateEdits = (edits: Partial<SoulmateEdits>, profile: Partial<SoulmateEdits>): boolean =>
  SOULMATE_EDITABLE_FIELDS.some((field) => (edits[field] ?? '') !== (profile[field] ?? ''));

/** Edits belong to one ability and one gender. */
export const editKey = (reading: FortuneReading, gender: SoulmateGender): string =>
  `${reading.primarySoulmateAbility.key}:${gender}`;

/** The companion as the visitor sees it. */
export function displayedSoulmate(
  reading: FortuneReading,
  gender: SoulmateGender,
  edits: Readonly<Record<string, SoulmateEdits>>,
): SoulmateProfile {
  const profile = buildSoulmateProfile(reading.primarySoulmateAbility.key, gender);
  return { ...profile, ...edits[editKey(reading, gender)] };
}
