import type { WorkspaceMode } from '#conversations/createCharacterFlow.ts';

/** The placeholders of the workspace's fields. */
export const WORKSPACE_FIELD_HINTS = {
  relationship: '写下你们的关系从哪里开始。例：对方是常来店里坐坐的熟客，总在快打烊的时候进门。',
  appearance: '写三到五个画得出来的特征。例：白底红条头巾，一条辫子，右脸常有面粉，袖子卷着。',
  appearanceLong: '用一段话写出 TA 的样子，设定和生图都会用到。例：三十出头，辫子松松的，围裙上沾着面粉。',
  speechStyle: '一两个气质关键词，再加一句 TA 会说的话。例：利落、嘴硬。“先坐，凳子靠墙那头稳。”',
  boundary: '写下 TA 不该说的话、不该做的事和不碰的话题。例：不讲大道理，不打听对方的收入。',
  publicIntro: '用一两句话把 TA 介绍给其他用户。例：凌晨三点开工的面包师，面比人先醒。',
  firstMessage: '用第一人称写 TA 发来的第一句话。例：炉子还有二十分钟。你爱吃边还是爱吃心？',
  storySeed: '用一两句话搭好场景，再留一个谜。例：末班渡船靠了岸，船上没有人，只有一壶热茶。',
};

interface WorkspaceIntro {
  headline: string;
  hints: readonly string[];
}

const intro = (headline: string, ...hints: string[]): WorkspaceIntro => ({ headline, hints });

/** By the id of the market's template that the visit began with, else by mode. */
const WORKSPACE_INTRO_TABLE = new Map(
  Object.entries({
    childhood: intro('走了十年的那个人，又搬回了你家隔壁。', '换成你记忆里的名字和样子', '挑一个隔着墙也认得出的声音'),
    comfort: intro('凌晨两点也有人在，听你慢慢把话说完。', '挑一个轻一点、慢一点的声音', '写下哪些话你不想听'),
    bossy: intro('夸人像在挑错，出了事却总挡在你前面。', '把行业和职位换成你熟悉的', '挑一个不太好商量的声音'),

    'door-knock': intro(
      '停电的暴雨夜，门外的人认得小时候的你。',
      '想一想门外是谁，为什么是今晚',
      '隔着门，先听见的是声音',
    ),
    'childhood-love': intro(
      '当年没说完的话，隔着一堵墙接着说。',
      '补一件只有你们知道的旧事',
      '给 TA 一个长大以后的样子和声音',
    ),
    healing: intro('一通拨错的电话，那头的人一直没有挂。', '电话里只有声音，值得多试几个', '写下 TA 不该追问的事'),
    'boss-romance': intro(
      '方案退了三次，辞职信却怎么也不肯批。',
      '公司、职位和称呼都可以改',
      '定一条 TA 绝不松口的规矩',
    ),
    translation: intro(
      '一台什么都能译的机器，连沉默也不放过。',
      '定好它能译什么，不能译什么',
      '给它一个名字和一副嗓子',
    ),
    more: intro('不必想好结局，有第一句就可以开始了。', '场景和规矩都由你来定', '写过的角色卡可以直接贴进设定'),

    academy: intro('封了七年的旧教学楼，昨晚有人开了灯。', '添几条没人解释过的校规', '把你写过的角色带进这个班'),
    'future-city': intro(
      '在什么都被记下的城里，找回丢掉的十一分钟。',
      '给城市和街区起个名字',
      '挑一个像从耳机里传来的声音',
    ),
    wasteland: intro('水只够走三天，好在路上不止你一个人。', '写下你们同行的规矩', '给同伴一张吹过风沙的脸'),
    'immortal-sect': intro('大比前夜丢了剑，全宗门都在看着你。', '门派、辈分和门规都可以改', '把你写过的角色请上山来'),

    'mode:quick': intro('一个名字，几句设定，就可以开始聊了。', '形象和声音随时可以补', '写过的角色卡可以直接贴进设定'),
    'mode:story': intro(
      '先有一个故事，再看看谁会从里面走出来。',
      '挑一个模板，改成你自己的',
      '人物的名字和性格可以稍后再定',
    ),
    'mode:image': intro('说说 TA 长什么样，剩下的交给画笔。', '换一种风格，就是另一种气质', '上传参考图，样子会更稳定'),
    'mode:voice': intro(''),
    'mode:advanced': intro(
      '定好第一句话，再决定要不要让别人认识 TA。',
      '开场白是 TA 发来的第一条消息',
      '公开后，别人只看得到对外简介',
    ),
  }),
);

export const workspaceIntroFor = (templateId: string | undefined, mode: WorkspaceMode): WorkspaceIntro =>
  WORKSPACE_INTRO_TABLE.get(templateId ?? '') ?? WORKSPACE_INTRO_TABLE.get(`mode:${mode}`) ?? intro('');
