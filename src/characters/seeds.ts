/** An opening scene to build a character around. The workspace and the template market offer the same ones. */
export interface SeedTemplate {
  id: string;
  name: string;
  icon: string;
  /** A teaser of one line. */
  preview: string;
  seed: string;
}

export const STORY_SEED_TEMPLATES: readonly SeedTemplate[] = [
  {
    id: 'door-knock',
    name: '谁在敲门',
    icon: '👻',
    preview: '暴雨夜，门外的人叫得出你的小名',
    seed: '暴雨夜，整栋楼停了电。有人敲了三下门，叫的是你十年没人叫过的小名。',
  },
  {
    id: 'childhood-love',
    name: '青梅竹马',
    icon: '🍭',
    preview: '隔壁新搬来的，是不告而别的那个人',
    seed: '隔壁搬来了当年不告而别的人。门口的纸箱上，搁着你那本一直没找到的日记。',
  },
  {
    id: 'healing',
    name: '情绪树洞',
    icon: '🌳',
    preview: '凌晨两点，总有一个人接你的电话',
    seed: '凌晨两点，你拨错了一个号码。对方没有挂，只说：不急，我等这通电话很久了。',
  },
  {
    id: 'boss-romance',
    name: '嘴硬上司',
    icon: '💼',
    preview: '退了你三次方案，却压下你的辞职信',
    seed: '你的方案被退了三次，辞职信却一直没批。今晚加班，你看见它压在上司的杯底。',
  },
  {
    id: 'translation',
    name: '万能翻译器',
    icon: '🔶',
    preview: '它连别人没说出口的话也照译不误',
    seed: '你捡到一台什么都能译的机器。朋友笑着说“我没事”，它译出来的是“别走”。',
  },
  {
    id: 'more',
    name: '更多灵感',
    icon: '…',
    preview: '一个瞬间、一句台词，都能当开头',
    seed: '从一个瞬间、一条古怪的规矩或一句台词写起。先写下第一句，后面的慢慢会来。',
  },
];

export const WORLD_SEED_TEMPLATES: readonly SeedTemplate[] = [
  {
    id: 'academy',
    name: '学院秘闻',
    icon: '🏫',
    preview: '封了七年的旧教学楼，昨晚亮了灯',
    seed: '旧教学楼封了七年，昨晚三楼亮了灯。今早点名，班上多出一个谁都认识的人。',
  },
  {
    id: 'future-city',
    name: '近未来都会',
    icon: '🌆',
    preview: '霓虹城里，每一步都有镜头替你记着',
    seed: '这座霓虹城记得每个人的每一秒。只有你的档案里，昨晚少了整整十一分钟。',
  },
  {
    id: 'wasteland',
    name: '废土同行',
    icon: '🏜️',
    preview: '埋在沙下的补给站，还在发着信号',
    seed: '水只够两个人再走三天。收音机忽然响了，是那座埋在沙下二十年的补给站。',
  },
  {
    id: 'immortal-sect',
    name: '修真宗门',
    icon: '🗡️',
    preview: '宗门大比前夜，镇山的剑不见了',
    seed: '宗门大比前夜，镇山的古剑不见了。雪地上只有一行脚印，停在你的房门口。',
  },
];
