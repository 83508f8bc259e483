export type SessionMode = 'text_chat' | 'story_roleplay' | 'long_form';

interface SessionModeTexts {
  title: string;
  description: string;
  submit: string;
  /** For the modes that begin with a plot. */
  plot?: { title: string; placeholder: string };
}

export const sessionModeTexts: Readonly<Record<SessionMode, SessionModeTexts>> = {
  text_chat: {
    title: '新聊天',
    description: '这是一个全新的聊天，有独立的聊天历史',
    submit: '开始新聊天',
  },
  story_roleplay: {
    title: '故事模式',
    description: '和角色共同演绎一段剧情；角色人设决定语言和互动风格。',
    submit: '开始故事',
    plot: { title: '剧情', placeholder: '可选输入剧情、背景或当前场面。' },
  },
  long_form: {
    title: '轻小说',
    description: '以轻小说叙事方式续写当前关系和剧情。',
    submit: '开始续写',
    plot: { title: '剧情', placeholder: '可选输入开场、设定或想续写的剧情。' },
  },
};

/** Tells the service how the character is to write. */
export interface SessionSceneConfig {
  presetId: string;
  presetLabel: string;
  description: string;
  preset: string;
  perspective: 'second' | 'third';
  wordCountRange: [number, number];
}

const scenes = {
  story_roleplay: {
    presetId: 'user_story',
    presetLabel: '故事模式',
    direction: '围绕这份剧情和用户共同演绎，允许推进场景，但不要替用户做重大决定。',
    perspective: 'second',
    wordCountRange: [100, 300],
  },
  long_form: {
    presetId: 'user_light_novel',
    presetLabel: '轻小说',
    direction: '以轻小说叙事方式续写，保持角色人设，不替用户决定关键行动。',
    perspective: 'third',
    wordCountRange: [200, 500],
  },
} as const;

/** The scene for a plot that the user has written; none without a plot. */
export function buildSessionSceneConfig(mode: SessionMode, plot: string): SessionSceneConfig | undefined {
  const description = plot.trim();
  if (mode === 'text_chat' || !description) return undefined;
  const { direction, wordCountRange, ...scene } = scenes[mode];
  return {
    ...scene,
    description,
    preset: `用户提供的剧情：${description}\n${direction}`,
    wordCountRange: [...wordCountRange],
  };
}
