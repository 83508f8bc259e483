/** In canonical order. */
export const ELEMENT_LABELS = { gold: '金', wood: '木', water: '水', fire: '火', earth: '土' };

export type Element = keyof typeof ELEMENT_LABELS;

/** The twelve two-hour periods of a day, from eleven at night on. */
export const BIRTH_HOUR_LABELS = {
  zi: '子',
  chou: '丑',
  yin: '寅',
  mao: '卯',
  chen: '辰',
  si: '巳',
  wu: '午',
  wei: '未',
  shen: '申',
  you: '酉',
  xu: '戌',
  hai: '亥',
};

export type BirthHour = keyof typeof BIRTH_HOUR_LABELS;

export const BIRTH_HOUR_ELEMENTS: Readonly<Record<BirthHour, Element>> = {
  zi: 'water',
  chou: 'earth',
  yin: 'wood',
  mao: 'wood',
  chen: 'earth',
  si: 'fire',
  wu: 'fire',
  wei: 'earth',
  shen: 'gold',
  you: 'gold',
  xu: 'earth',
  hai: 'water',
};

export const MBTI_DIMENSIONS = [
  [
    { letter: 'E', description: '外向' },
    { letter: 'I', description: '内向' },
  ],
  [
    { letter: 'S', description: '实感' },
    { letter: 'N', description: '直觉' },
  ],
  [
    { letter: 'T', description: '思考' },
    { letter: 'F', description: '情感' },
  ],
  [
    { letter: 'J', description: '计划' },
    { letter: 'P', description: '随性' },
  ],
] as const;

export type MbtiGroup = 'NT' | 'NF' | 'SJ' | 'SP';
