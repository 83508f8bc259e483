export interface AppearancePreset {
  id: string;
  name: string;
  icon: string;
  /** Works as an image prompt as it stands. */
  description: string;
}

export const APPEARANCE_PRESETS: readonly AppearancePreset[] = [
  {
    id: 'rainy-boy',
    name: '雨夜少年',
    icon: '🌧️',
    description: '黑色碎发被雨打湿，肤色偏白，深灰连帽衫，微微低着头，手里握着一把没撑开的伞。',
  },
  {
    id: 'campus-girl',
    name: '校园学姐',
    icon: '🎓',
    description: '栗色高马尾，肤色透亮，白衬衫配针织背心，走路带风，耳后别着一支削短的铅笔。',
  },
  {
    id: 'lab-researcher',
    name: '研究员',
    icon: '🧪',
    description: '短发有些乱，肤色苍白，白大褂配细框眼镜，神情专注，手背上记着一串数字。',
  },
  {
    id: 'idol',
    name: '舞台偶像',
    icon: '🎤',
    description: '银灰色微卷发，皮肤白净，缀满亮片的短外套，笑得很亮，眼角贴着一颗小星星。',
  },
  {
    id: 'wasteland-hunter',
    name: '废土猎人',
    icon: '🏜️',
    description: '乱发随手扎起，皮肤晒成古铜色，旧帆布斗篷，眼神警觉，护目镜上有一道裂纹。',
  },
  {
    id: 'sword-wanderer',
    name: '江湖剑客',
    icon: '⚔️',
    description: '长发用布条束起，面带风霜，青衫洗得发白，抱剑而立，腰间挂着一只空酒葫芦。',
  },
  {
    id: 'city-suit',
    name: '都市精英',
    icon: '👔',
    description: '黑发梳得整齐，肤色干净，深蓝三件套西装，站姿笔挺，腕上却是一块旧电子表。',
  },
  {
    id: 'island-traveler',
    name: '海岛旅人',
    icon: '🏝️',
    description: '卷发被晒得发浅，小麦色皮肤，宽松亚麻衬衫，懒懒地笑着，颈间系着一枚贝壳。',
  },
  {
    id: 'gentle-doctor',
    name: '温柔医生',
    icon: '🩺',
    description: '深棕色软发，肤色温润，白大褂里穿米色毛衣，俯身倾听，胸前口袋里露出几颗糖。',
  },
  {
    id: 'mountain-monk',
    name: '修真道长',
    icon: '☯️',
    description: '白发用木簪挽起，面色如玉，宽袖灰色道袍，神情淡然，肩头停着一只小山雀。',
  },
  {
    id: 'mechanic',
    name: '机械师',
    icon: '🔧',
    description: '红棕色短发，脸上有雀斑，工装袖子卷到手肘，叉着腰笑，鼻尖蹭了一点机油。',
  },
  {
    id: 'night-hacker',
    name: '深夜极客',
    icon: '💻',
    description: '刘海遮住眉毛，脸被屏幕映得发蓝，宽大黑卫衣，蜷在椅子里，耳机上贴满贴纸。',
  },
  {
    id: 'war-reporter',
    name: '战地记者',
    icon: '📷',
    description: '齐耳短发沾着灰，皮肤粗糙，卡其色多袋马甲，目光沉稳，旧相机上缠着胶布。',
  },
  {
    id: 'ceo-lady',
    name: '御姐总裁',
    icon: '👠',
    description: '黑色长卷发，冷白皮配红唇，利落的白西装，下巴微抬，只戴一只珍珠耳环。',
  },
  {
    id: 'mystic-shrine',
    name: '神秘巫女',
    icon: '🌙',
    description: '及腰的黑色直发，肤白如雪，白衣红裙，安静地垂着眼，腕上系着一枚不响的铜铃。',
  },
];

export const APPEARANCE_PRESET_BATCH_SIZE = 5;

function shuffled<T>(items: readonly T[]): T[] {
  const rest = [...items];
  return items.flatMap(() => rest.splice(Math.floor(Math.random() * rest.length), 1));
}

/** Random presets; none of those on screen, as long as enough others are left. */
export function pickAppearancePresets(count: number, shown: readonly AppearancePreset[] = []): AppearancePreset[] {
  const others = APPEARANCE_PRESETS.filter((preset) => !shown.some(({ id }) => id === preset.id));
  return shuffled(others.length >= count ? others : APPEARANCE_PRESETS).slice(0, count);
}
