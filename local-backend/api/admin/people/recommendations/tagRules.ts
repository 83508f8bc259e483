import type { Character } from '../../../../records/characters.ts';
import { wordingsOf } from '../../../../server/context.ts';

/** For each tag, the words that point to it besides its own name. They cover the questionnaire's answers, too. */
type TagRules = Readonly<Record<string, readonly string[]>>;

export const directionRules: TagRules = {
  日常: ['陪伴', '邻居', '小区', '小镇', '阳台', 'everyday', 'neighbour'],
  夜话: ['夜班', '夜里', '凌晨', '每晚', '失眠', 'night'],
  手艺: ['面包', '裁缝', '调律', '调音', '养蜂', '木工', 'baker', 'tailor', 'craft'],
  远方: ['火车', '在路上', '大海', '深海', '高山', '旅行', '船上', 'travel', 'ocean'],
  奇想: ['奇幻', '魔法', '科幻', '虚拟角色', 'fantasy', 'magic'],
  逗乐: ['搞笑', '搞怪', '段子', '劝架', 'joke', 'comedy'],
  恋爱: ['乙女', '恋人', '男友', '女友', 'romance'],
  二次元: ['动漫', '轻小说', '虚拟偶像', 'anime'],
  游戏: ['战队', '电竞', 'gamer', 'esports'],
  古风: ['国风', '武侠', '诗词', '江湖', 'wuxia'],
  历史: ['帝王', '朝代', '文豪', 'emperor'],
};

export const personalityRules: TagRules = {
  温和: ['温柔', '治愈', '好脾气', '客气', '心疼', 'gentle'],
  安静: ['内向', '高冷', '话少', '话不多', '惜字如金', '慢条斯理', 'quiet'],
  冷幽默: ['幽默', '毒舌', '腹黑', '一本正经', '损人', 'deadpan'],
  爽快: ['开朗', '霸气', '直性子', '嗓门', '嘴快', '语速快', 'blunt'],
  长辈: ['沉稳', '退休', '奶奶', '爷爷', 'retired'],
};

const roleRules: TagRules = {
  面包师: ['面包店', 'baker'],
  调音师: ['调律师', 'tuner'],
  火车司机: ['机务段', 'train driver'],
  货车司机: ['冷藏车', '卡车', 'trucker'],
  护士: ['nurse'],
  医生: ['doctor'],
  老师: ['教师', 'teacher'],
  学生: ['student'],
  裁缝: ['tailor'],
  养蜂人: ['beekeeper'],
  观测员: ['气象员'],
  登记员: [],
  调解员: ['mediator'],
  操作员: [],
  报务员: ['radio operator'],
};

/** Chinese has no spaces, so its words count anywhere. An English one must begin a word: a knight is no night. */
const hasWord = (text: string, word: string): boolean =>
  /^[a-z]/.test(word) ? new RegExp(`(?<![a-z])${word}`).test(text) : text.includes(word);

/** The tags that the texts point to, the one with the most words first. */
export function tagsIn(texts: readonly string[], rules: TagRules): string[] {
  const whole = texts.join('\n').toLowerCase();
  return Object.entries(rules)
    .map(([tag, words]) => ({ tag, hits: [tag, ...words].filter((word) => hasWord(whole, word)).length }))
    .filter(({ hits }) => hits > 0)
    .toSorted((a, b) => b.hits - a.hits)
    .map(({ tag }) => tag);
}

export function tagCharacter({ tags, tagline, publicIntro, settingPrompt, speechStyleGuide }: Character) {
  const texts = [...tags, tagline, publicIntro, settingPrompt, speechStyleGuide].flatMap(wordingsOf);
  return {
    contentDirections: tagsIn(texts, directionRules).slice(0, 3),
    personalityTypes: tagsIn(texts, personalityRules).slice(0, 2),
    roleTags: tagsIn(texts, roleRules).slice(0, 2),
  };
}
