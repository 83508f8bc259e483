import type { Element, MbtiGroup } from './elements.ts';

interface Persona {
  name: string;
  emoji: string;
  /** A one-line saying for the share card. */
  quote: string;
}

export interface Ability {
  name: string;
  emoji: string;
  desc: string;
  rarity: 'common' | 'composite' | 'legendary';
}

const ability = (rarity: Ability['rarity'], name: string, emoji: string, desc: string): Ability => ({
  name,
  emoji,
  desc,
  rarity,
});

/** The common abilities carry the keys of the elements. */
const abilities = {
  gold: ability('common', '御金', '🗝️', '让金属听话，生锈的锁一碰就开。'),
  wood: ability('common', '御木', '🌱', '摸一摸枯枝，就知道春天还差几天。'),
  water: ability('common', '御水', '💧', '能让雨停在屋檐外，等人都走完。'),
  fire: ability('common', '御火', '🔥', '掌心有火，刚好够煮一壶夜里的茶。'),
  earth: ability('common', '御土', '⛰️', '一脚踩下去，方圆十步都不再晃。'),
  mechanism: ability('composite', '机关术', '⚙️', '三根木条两枚铜钉，就能拦住一支军队。'),
  mirror: ability('composite', '镜像', '🪞', '照见一个人的样子，也照见他的反面。'),
  forge: ability('composite', '锻造', '🔨', '把碎掉的东西烧红，打成更结实的一件。'),
  barrier: ability('composite', '结界', '🛡️', '画一个圈，圈里的话外面谁也听不见。'),
  heal: ability('composite', '治愈', '🩹', '伤口在指尖下慢慢合上，只留一点痒。'),
  symbiosis: ability('composite', '共生', '🍄', '和一棵树约好，你替它走，它替你扎根。'),
  domain: ability('composite', '领域', '🏔️', '走过的地方都认得你，连风也会让路。'),
  illusion: ability('composite', '幻术', '🎭', '借水面一点火光，让人看见最想见的事。'),
  sense: ability('composite', '感应', '🐾', '手贴着地，能听见三条街外有人叹气。'),
  melt: ability('composite', '熔铸', '🏺', '把两段旧事熔在一处，浇成新的模样。'),
  timestop: ability('legendary', '时停', '⏳', '让钟停一下，够你把没说的话说完。'),
  foresight: ability('legendary', '预知', '👁️', '看得见明天的一角，多半是下雨的那角。'),
};

export type AbilityKey = keyof typeof abilities;

interface SpecialTrigger {
  elements: readonly [Element, Element];
  mbti: readonly string[];
  composite: AbilityKey;
  keep: AbilityKey;
}

const special = (
  elements: SpecialTrigger['elements'],
  mbti: readonly string[],
  composite: AbilityKey,
  keep: AbilityKey,
): SpecialTrigger => ({ elements, mbti, composite, keep });

const personas: Record<`${Element}_${MbtiGroup}`, Persona> = {
  gold_NT: { name: '清醒卷王', emoji: '⚡', quote: '卷可以，先告诉我终点在哪。' },
  gold_NF: { name: '温柔利刃', emoji: '🌙', quote: '真话我会说，挑你吃饱的时候说。' },
  gold_SJ: { name: '沉默扛旗手', emoji: '🐂', quote: '都走吧，灯我关，门我锁。' },
  gold_SP: { name: '效率怪物', emoji: '🔧', quote: '一分钟能弄完的事，别建群。' },
  wood_NT: { name: '灵感捕手', emoji: '🌌', quote: '先别说话，我好像想到了。' },
  wood_NF: { name: '人形树洞', emoji: '🌿', quote: '你说你的，我剥着橘子听。' },
  wood_SJ: { name: '嘴硬心软怪', emoji: '🐕', quote: '谁管你啊。粥在锅里，趁热。' },
  wood_SP: { name: '黎明独行侠', emoji: '🐅', quote: '等你们醒来，我已经到山顶了。' },
  water_NT: { name: '深夜哲学家', emoji: '🦉', quote: '睡不着的时候，我在给世界挑错。' },
  water_NF: { name: '氛围感天花板', emoji: '🫧', quote: '灯关一盏，歌换一首，好了。' },
  water_SJ: { name: '温柔钝感力', emoji: '🌸', quote: '你们先吵，我去把汤热一下。' },
  water_SP: { name: '佛系狠人', emoji: '🐍', quote: '都行。不过这件事得按我的来。' },
  fire_NT: { name: '行走充电宝', emoji: '☀️', quote: '先别认输，我刚想到三个办法。' },
  fire_NF: { name: '情绪炼金师', emoji: '🔮', quote: '哭完了吗？这段能写成歌。' },
  fire_SJ: { name: '薪火守夜人', emoji: '🕯️', quote: '你们先睡，这儿有我看着。' },
  fire_SP: { name: '野生冒险家', emoji: '🦊', quote: '导航说没路，那就有意思了。' },
  earth_NT: { name: '全局操盘手', emoji: '🧭', quote: '别急，这盘棋我算到年底了。' },
  earth_NF: { name: '万人定心丸', emoji: '🍵', quote: '坐下说，天塌了也得先喝口水。' },
  earth_SJ: { name: '磐石心', emoji: '🪨', quote: '说好周三，那就是周三。' },
  earth_SP: { name: '闷声干饭人', emoji: '🍙', quote: '吃饱再说。多半也就不用说了。' },
};

/** Everything that the campaign's readings are made of. */
export const FORTUNE_PLAY_CONTENT = {
  personas,
  abilities,
  /** The ability of two different elements together, by their pair key. */
  compositeMap: {
    gold_wood: 'mechanism',
    gold_water: 'mirror',
    gold_fire: 'forge',
    gold_earth: 'barrier',
    wood_water: 'heal',
    wood_fire: 'symbiosis',
    wood_earth: 'domain',
    water_fire: 'illusion',
    water_earth: 'sense',
    fire_earth: 'melt',
  } satisfies Record<string, AbilityKey> as Readonly<Record<string, AbilityKey>>,
  specialTriggers: [
    special(['gold', 'fire'], ['ENTJ', 'ESTJ'], 'forge', 'gold'),
    special(['wood', 'water'], ['ENFP', 'INFP'], 'heal', 'wood'),
    special(['water', 'fire'], ['ENTP', 'INTP'], 'illusion', 'water'),
    special(['wood', 'earth'], ['INFJ', 'INTJ'], 'domain', 'wood'),
    special(['gold', 'water'], ['ISFJ', 'ISFP'], 'mirror', 'gold'),
  ],
  compositeMbti: ['ENTJ', 'INTJ', 'ENTP', 'INTP', 'ISTP'],
  legendaryTriggers: [
    { element: 'water', mbti: 'INTJ', ability: 'timestop' },
    { element: 'wood', mbti: 'ENFP', ability: 'foresight' },
  ] satisfies { element: Element; mbti: string; ability: AbilityKey }[],

  fortune: {
    gold: '金命的人话不多，答应过的事却记得很久。谁要搬家、要周转、半夜想找人陪着坐一会儿，先想到的都是你。',
    wood: '木命的人长得慢，也停不下来。几年前随手种下的爱好，你自己都快忘了，如今已经能遮住一小片太阳。',
    water: '水命的人耳朵灵。电话里一句“没事”，你听得出是真是假。后来大家想瞒你什么，都改成打字了。',
    fire: '火命的人藏不住高兴。你说一句“那家店真的好吃”，半桌人已经在拿外套。散场以后，你也比谁都怕冷清。',
    earth: '土命的人坐得住。群里吵到一百多条，你从头看完，只回了一句“周六我来订位子”，事情就这么定了。',
  } satisfies Record<Element, string>,

  personality: {
    NT: '你信道理，但要自己推一遍才信。别人说“一直都这么做”，你就停下来问：第一次是谁，为什么。问完多半冷场，好在过几天总有人回来找你，承认你问得对。',
    NF: '你听人说话，听的是没说出口的那半句。所以大家爱找你聊，一聊就聊到末班车。轮到自己的心事，你常常打好一长段，又一个字一个字删掉，最后发了个表情。',
    SJ: '你心里有一张清单：煤气关了没有，药还剩几粒，谁不吃香菜。你嫌自己操心太多，可大家出门敢只带一部手机，就是因为知道剩下的都在你包里。',
    SP: '你是上手派。说明书翻两页就放下，东西拆了再说，多半还真能装回去。计划在你眼里像天气预报，看过，没记住，等雨真下来了，再在雨里想办法。',
  } satisfies Record<MbtiGroup, string>,

  fusion: {
    gold_NT:
      '规矩你守，蠢规矩你改。别人熬夜是活儿没干完，你熬夜是忽然看见了更省事的做法。脑子这么好使，周末也该让它睡到自然醒，醒了先吃饭，再看手机。',
    gold_NF:
      '你心软，底线却是铁打的。有人为同一件事哭到第三回，你递纸巾，递完，把那句没人敢说的话说了。对方气了两天，第三天来请你吃面，还多加了个蛋。',
    gold_SJ:
      '事情到你手里就算落了地。你不抢话筒，等大家商量完，表已经填到第三页。毛病只有一个，从不喊累，总要等你感冒了，别人才想起来把活儿分一分。',
    gold_SP:
      '你的手比嘴快。大家还在商量请谁来修，打印机已经吐出了第一页。你受不了排队，也受不了“我们再对一下”。省下来的时间都拿去发呆，发得理直气壮。',
    wood_NT:
      '你的备忘录像块野菜地，半夜记下一句“电梯能不能横着走”，隔年真能长成一份方案。旁人只看见你走神，不知道你走了多远。洗澡时记得把纸笔放门口。',
    wood_NF:
      '谁的秘密都往你这儿放，你一个也没弄丢。有人去年随口提过一场考试，到了日子，你会发一句“今天怎么样”。树洞也盼着有人来敲敲门，问一句：吃了没？',
    wood_SJ:
      '“下次别找我了”，这话你说过二十回，第二十一回去接人的还是你。你嘴上记着账，账本从来没翻开过。熟人都摸清了：你骂得越细，带来的东西就越齐。',
    wood_SP:
      '你爱赶在别人醒来之前出门，街是空的，包子是头一笼。约人太麻烦，你就自己去，回来发一张没有配文的照片。旁边那个座位一直空着，谁开口你都会答应。',
    water_NT:
      '白天你话少，过了十二点，脑子自己开机，从房租一路想到宇宙冷不冷。你这辈子最好的几次谈话都发生在路灯底下，没人带伞，也没人急着走。',
    water_NF:
      '有你在，一顿普通的火锅也像谁在过生日。你会关掉顶灯，让闹别扭的两个人坐到锅的同一边。等大家都走了，你得一个人坐一会儿，把沾上的心情晾干。',
    water_SJ:
      '难听的话你听见了，只是懒得弯腰去捡。日子照常过：花要浇，快递要取，说好七点打的电话七点打。有人说你迟钝，后来一吵完架，都爱往你旁边坐。',
    water_SP:
      '你平时什么都随便，饭馆随便，座位随便。轮到真在乎的事，你一声不吭就做完了，别人连你哪天开始的都不知道。想惹你的人，最好先看看你放没放下筷子。',
    fire_NT:
      '谁蔫了都来找你。你从不光喊加油，你会扯过一张纸，画三条路，标好哪条最省力。人家满格走了，你低头一看，自己还剩百分之六。下回先吃饭，再画图。',
    fire_NF:
      '伤心一次，你写了半本日记；挨一顿骂，你画出一套人人都在用的表情包。难过进了你的炉子，出来总能派上用场。炉子也有封火的日子，那天谁找都说不在。',
    fire_SJ:
      '聚会散了，留下来数杯子、叫车、给睡着的人盖毯子的是你。家里的老相册和泡菜方子也归你收着。你点的灯不大，晚回来的人隔着半条街，就认得是哪扇窗。',
    fire_SP:
      '你的旅行从走错路开始算。误掉的那班车，换来路边一碗粉、一只跟了三里地的狗，还有讲到今天都有人爱听的故事。包里本来有把伞，借给同路的人了。',
    earth_NT:
      '别人看见的是搬家，你看见的是电梯几点空、哪只箱子最后装、搬完去哪儿吃面。你很少走在最前头，可队伍从没散过。偶尔也让别人带次路，走丢了算他的。',
    earth_NF:
      '慌的人挨着你坐一会儿，手就不抖了。其实你没讲什么高明话，只是倒上水，问他从哪一段开始乱的。轮到你自己慌，就打给欠你三杯茶的那个人，他醒着。',
    earth_SJ:
      '旧钱包、老路线、小时候就认识的朋友，都还在你身边。变化来了你不躲，先站稳，再挪一只脚。有人嫌你固执，可每回散了重聚，大家都约在你家楼下。',
    earth_SP:
      '热闹你也去，坐离菜最近的位置。别人在聊风口，你尝出来这家换了辣椒。你把日子过得很实在：一双好鞋，一口热饭，手艺年年见长，谁问都只说“还行”。',
  } satisfies Record<keyof typeof personas, string>,
};
