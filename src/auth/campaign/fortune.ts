import {
  BIRTH_HOUR_ELEMENTS,
  BIRTH_HOUR_LABELS,
  type BirthHour,
  type Element,
  ELEMENT_LABELS,
  type MbtiGroup,
} from './elements.ts';
import { type Ability, type AbilityKey, FORTUNE_PLAY_CONTENT } from './fortuneContent.ts';
import { SOULMATE_PROFILE_TABLE, type SoulmateGender } from './soulmates.ts';

const { abilities, personas, ...content } = FORTUNE_PLAY_CONTENT;

/** The ability that lies in a year, an hour and a type; a second one stands beside it when it is special or dual. */
export interface FortuneAbilityResult {
  type: 'legendary' | 'pure' | 'special' | 'composite' | 'dual';
  abilities: readonly [Ability, Ability?];
}

export interface FortuneReading {
  persona: (typeof personas)[keyof typeof personas];
  meta: string;
  tabs: readonly { id: FortuneTab; label: string; content: string }[];
  abilityResult: FortuneAbilityResult;
  /** What the companion embodies. */
  primarySoulmateAbility: { key: AbilityKey; ability: Ability };
  yearElement: Element;
  hourElement: Element;
  mbti: string;
  mbtiGroup: MbtiGroup;
  elementsLabel: string;
}

export type FortuneTab = 'fortune' | 'personality' | 'fusion';

export type SoulmateProfile = ReturnType<typeof buildSoulmateProfile>;

/** The campaign's own table, two years an element; the calendar's stems go another way. */
const yearElements = ['gold', 'wood', 'fire', 'earth', 'water'] as const;

export const getYearElement = (birthYear: number): Element => yearElements[Math.floor((birthYear % 10) / 2)] ?? 'gold';

export function getMbtiGroup(type: string): MbtiGroup {
  const [, perceiving, judging, living] = type.toUpperCase();
  if (perceiving === 'N' && judging === 'T') return 'NT';
  if (perceiving === 'N' && judging === 'F') return 'NF';
  return perceiving === 'S' && living === 'J' ? 'SJ' : 'SP';
}

const order = Object.keys(ELEMENT_LABELS);

export const getElementPairKey = (one: Element, other: Element): string =>
  [one, other].toSorted((a, b) => order.indexOf(a) - order.indexOf(b)).join('_');

export function resolveFortuneAbility(yearElement: Element, hourElement: Element, type: string): FortuneAbilityResult {
  const mbti = type.toUpperCase();
  if (yearElement === hourElement) {
    const legend = content.legendaryTriggers.find((it) => it.element === yearElement && it.mbti === mbti);
    return legend
      ? { type: 'legendary', abilities: [abilities[legend.ability]] }
      : { type: 'pure', abilities: [abilities[yearElement]] };
  }
  const pair = getElementPairKey(yearElement, hourElement);
  const special = content.specialTriggers.find(
    ({ elements, mbti: types }) => getElementPairKey(...elements) === pair && types.includes(mbti),
  );
  if (special) return { type: 'special', abilities: [abilities[special.keep], abilities[special.composite]] };
  const composite = content.compositeMap[pair];
  if (composite && content.compositeMbti.includes(mbti))
    return { type: 'composite', abilities: [abilities[composite]] };
  return { type: 'dual', abilities: [abilities[yearElement], abilities[hourElement]] };
}

const abilityKeys = Object.keys(abilities) as AbilityKey[];

export function pickSoulmateAbility(result: FortuneAbilityResult): FortuneReading['primarySoulmateAbility'] {
  const [first, second] = result.abilities;
  const { name } = (result.type === 'special' && second) || first;
  const key = abilityKeys.find((each) => abilities[each].name === name) ?? 'gold';
  return { key, ability: abilities[key] };
}

interface FortuneAnswers {
  birthYear: number;
  birthHour: BirthHour;
  mbti: string;
}

export function buildFortuneReading({ birthYear, birthHour, ...answers }: FortuneAnswers): FortuneReading {
  const yearElement = getYearElement(birthYear);
  const hourElement = BIRTH_HOUR_ELEMENTS[birthHour];
  const mbti = answers.mbti.toUpperCase();
  const mbtiGroup = getMbtiGroup(mbti);
  const personaKey = `${yearElement}_${mbtiGroup}` as const;
  const abilityResult = resolveFortuneAbility(yearElement, hourElement, mbti);
  const elementsLabel = [...new Set([yearElement, hourElement])].map((each) => ELEMENT_LABELS[each]).join('+');
  return {
    persona: personas[personaKey],
    meta: `${BIRTH_HOUR_LABELS[birthHour]}时 · ${elementsLabel} · ${mbti}`,
    tabs: [
      { id: 'fortune', label: '命格', content: content.fortune[yearElement] },
      { id: 'personality', label: '性格', content: content.personality[mbtiGroup] },
      { id: 'fusion', label: '推演', content: content.fusion[personaKey] },
    ],
    abilityResult,
    primarySoulmateAbility: pickSoulmateAbility(abilityResult),
    yearElement,
    hourElement,
    mbti,
    mbtiGroup,
    elementsLabel,
  };
}

/** A key without a companion of its own gets that of gold, and any gender but "female" a man. */
export function buildSoulmateProfile(abilityKey: string, wantedGender: string) {
  const seed = SOULMATE_PROFILE_TABLE[abilityKey as AbilityKey] ?? SOULMATE_PROFILE_TABLE.gold;
  const gender: SoulmateGender = wantedGender === 'female' ? 'female' : 'male';
  return {
    abilityKey,
    gender,
    genderLabel: gender === 'female' ? '女' : '男',
    name: seed.names[gender],
    age: seed.age,
    occupation: seed.occupation,
    core: seed.core,
    interests: seed.interest_seed,
    style: seed.style,
    relation: seed.relation,
    meetReason: seed.meet_reason,
    relationshipType: seed.relationship_type,
    backstory: seed.backstory_seed,
    extraRules: '',
    traitKeywords: seed.trait_keywords,
  };
}

const OLDEST_BIRTH_YEAR = 1940;
const COMING_OF_AGE = 18;

/** Newest first. */
export function buildBirthYearOptions(currentYear = new Date().getFullYear()) {
  const newest = currentYear - COMING_OF_AGE;
  const options = Array.from({ length: newest - OLDEST_BIRTH_YEAR + 1 }, (_, index) => newest - index);
  return { options, defaultYear: Math.min(2000, newest) };
}
