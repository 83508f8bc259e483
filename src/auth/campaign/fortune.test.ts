import { expect, test } from 'vitest';
import { BIRTH_HOUR_LABELS, type BirthHour, MBTI_DIMENSIONS } from './elements.ts';
import { buildBirthYearOptions, buildFortuneReading, buildSoulmateProfile } from './fortune.ts';
import { SOULMATE_EDITABLE_FIELDS, SOULMATE_FIELD_MAX_LENGTHS } from './soulmateFields.ts';

test.each<[number, BirthHour, string, string, string, string, string]>([
  [1990, 'zi', 'INTJ', '清醒卷王', '子时 · 金+水 · INTJ', 'composite 镜像', '石磊'],
  [1998, 'zi', 'INTJ', '深夜哲学家', '子时 · 水 · INTJ', 'legendary 时停', '夏至'],
  [1992, 'yin', 'ENFP', '人形树洞', '寅时 · 木 · ENFP', 'legendary 预知', '周砚'],
  [1996, 'chou', 'ENFP', '万人定心丸', '丑时 · 土 · ENFP', 'pure 御土', '苏野'],
  [1993, 'hai', 'enfp', '人形树洞', '亥时 · 木+水 · ENFP', 'special 御木 治愈', '裴直'],
  [1988, 'wu', 'ENTP', '深夜哲学家', '午时 · 水+火 · ENTP', 'special 御水 幻术', '宋知予'],
  [2000, 'wu', 'ISTP', '效率怪物', '午时 · 金+火 · ISTP', 'composite 锻造', '沈默'],
  [1994, 'chen', 'ESFJ', '薪火守夜人', '辰时 · 火+土 · ESFJ', 'dual 御火 御土', '顾寒'],
  [1987, 'si', 'INTP', '全局操盘手', '巳时 · 土+火 · INTP', 'composite 熔铸', '程衍'],
])('%i, %s, %s', (birthYear, birthHour, mbti, persona, meta, ability, companion) => {
  const reading = buildFortuneReading({ birthYear, birthHour, mbti });
  const { type, abilities } = reading.abilityResult;
  expect(reading.persona.name).toBe(persona);
  expect(reading.meta).toBe(meta);
  expect([type, ...abilities.map((each) => each?.name)].join(' ')).toBe(ability);
  expect(buildSoulmateProfile(reading.primarySoulmateAbility.key, 'male').name).toBe(companion);
});

test('any answers give a whole reading, and those of another kind a different one', () => {
  const types = MBTI_DIMENSIONS.reduce<string[]>(
    (starts, pair) => starts.flatMap((start) => pair.map(({ letter }) => start + letter)),
    [''],
  );
  const answers = Array.from({ length: 10 }, (_, digit) => 1990 + digit).flatMap((birthYear) =>
    (Object.keys(BIRTH_HOUR_LABELS) as BirthHour[]).flatMap((birthHour) =>
      types.map((mbti) => ({ birthYear, birthHour, mbti })),
    ),
  );
  const readings = answers.map(buildFortuneReading);
  const count = (type: string) => readings.filter(({ abilityResult }) => abilityResult.type === type).length;
  expect(['dual', 'composite', 'pure', 'special', 'legendary'].map(count)).toEqual([1004, 444, 376, 88, 8]);
  const texts = readings.map(({ persona, tabs }) => [persona.name, persona.quote, tabs[2]?.content].join('\n'));
  expect(new Set(texts).size).toBe(20);

  const companions = [...new Set(readings.map(({ primarySoulmateAbility }) => primarySoulmateAbility.key))];
  for (const field of SOULMATE_EDITABLE_FIELDS) {
    if (field === 'extraRules' || field === 'relationshipType') continue;
    const told = new Set(companions.map((key) => buildSoulmateProfile(key, 'female')[field]));
    expect(told.size, field).toBe(17);
    for (const text of told) expect(text.length, text).toBeLessThanOrEqual(SOULMATE_FIELD_MAX_LENGTHS[field]);
  }
});

test('unknown abilities and genders have a companion too', () => {
  expect(buildSoulmateProfile('moon', 'undisclosed')).toMatchObject({
    name: '陆沉',
    gender: 'male',
    genderLabel: '男',
  });
});

test.each([
  [2026, 2008, 69, 2000],
  [2010, 1992, 53, 1992],
])('in %i those born up to %i may play', (currentYear, newest, count, chosen) => {
  const { options, defaultYear } = buildBirthYearOptions(currentYear);
  expect([options[0], options.at(-1), options.length, defaultYear]).toEqual([newest, 1940, count, chosen]);
});
