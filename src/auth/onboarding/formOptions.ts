/** The value is what is stored and what is shown. `tint` runs from left to right behind it. */
export const INTEREST_CIRCLES = [
  { value: '乙女 / 恋爱', description: '追求情感共鸣与浪漫体验', tint: 'from-tone-pink/16 to-tone-magenta/6' },
  { value: '二次元', description: '动漫、轻小说、虚拟偶像', tint: 'from-tone-violet/16 to-tone-pink/6' },
  { value: '游戏', description: '二游、乙游、RPG、独立游戏', tint: 'from-tone-info/16 to-tone-violet/6' },
  { value: '古风 / 国风', description: '古代历史、武侠、诗词文化', tint: 'from-tone-success/16 to-tone-cyan/6' },
  { value: '历史名人', description: '帝王将相、文豪、科学家', tint: 'from-tone-warning/16 to-tone-orange/6' },
  { value: '日常陪伴', description: '聊天解压、情绪支持、闲聊', tint: 'from-tone-cyan/16 to-tone-success/6' },
  { value: '虚拟角色', description: '游戏/动漫里的角色扮演', tint: 'from-tone-magenta/16 to-tone-info/6' },
  { value: '其他', description: '探索更多可能', tint: 'from-tone-neutral/16 to-tone-neutral/6' },
] as const;

export const COMPANION_TYPES = [
  '温柔治愈',
  '沉稳可靠',
  '傲娇毒舌',
  '开朗活力',
  '腹黑心机',
  '内向软萌',
  '搞怪幽默',
  '霸气强势',
  '高冷',
  '腹黑',
] as const;
