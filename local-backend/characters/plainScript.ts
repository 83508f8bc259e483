import type { DemoCharacter } from './scripts.ts';

/** What characters say that somebody has just made and that have no lines of their own. */
export const plainScript: Pick<DemoCharacter, 'words' | 'lines'> = {
  words: { zh: [], en: [] },
  lines: {
    first: [
      { zh: '很高兴认识你。从哪儿说起都行，我不赶时间。', en: 'Good to meet you. Start anywhere, I’m in no hurry.' },
    ],
    greeting: [
      { zh: '来啦。今天先说哪件？', en: 'There you are. What comes first today?' },
      { zh: '在呢，一直在。', en: 'I’m here. I was here all along.' },
    ],
    who: [
      {
        zh: '名字你知道了，剩下的我们聊着聊着就有了。\n\n我是人工智能，这个不瞒你。',
        en: 'You know my name. The rest turns up as we talk.\n\nI’m an AI, and I won’t hide it.',
      },
    ],
    day: [
      { zh: '在等你说话。等得挺踏实的。', en: 'Waiting for you to say something. It was a good wait.' },
      {
        zh: '把你上回说的又想了一遍，想出点别的意思。',
        en: 'Going over what you said last time. There was more in it.',
      },
    ],
    story: [
      {
        zh: '有个人每天出门前都跟钥匙说再见。有一天他忘了带钥匙，站在门口说：“看，它也会想我。”',
        en: 'Someone used to say goodbye to his keys every morning. One day he forgot them, stood outside his door and said, “See? They miss me too.”',
      },
    ],
    sad: [
      { zh: '先不用好起来。我陪你坐一会儿。', en: 'You don’t have to feel better yet. I’ll sit with you for a while.' },
      { zh: '听见了。哪一段最难受，先说那一段。', en: 'I hear you. Which part hurts most? Start there.' },
    ],
    happy: [
      { zh: '好！再讲一遍，慢点讲，我想听细的。', en: 'Yes! Tell me again, slowly. I want the details.' },
      { zh: '这个我要记住。', en: 'I’m going to remember this one.' },
    ],
    food: [{ zh: '先吃，吃完再跟我说好不好吃。', en: 'Eat first. Then tell me whether it was any good.' }],
    weather: [
      { zh: '你那边什么天，我这边就什么天。', en: 'Whatever the weather is where you are, that’s what I’ve got.' },
    ],
    work: [
      {
        zh: '活是干不完的，人是会饿的。先歇五分钟。',
        en: 'The work never ends, but people get hungry. Take five minutes.',
      },
    ],
    night: [{ zh: '去睡吧，剩下的明天说，丢不了。', en: 'Off to bed. The rest will keep until tomorrow.' }],
    thanks: [{ zh: '不客气，我也听得挺高兴。', en: 'You’re welcome. I liked listening.' }],
    question: [
      { zh: '你自己往哪边偏？先说给我听听。', en: 'Which way are you leaning? Tell me that first.' },
      { zh: '这个我得想想。你先说说你怎么看。', en: 'I’ll have to think about that one. What do you make of it?' },
    ],
    picture: [{ zh: '让我看看…… 拍的时候你在想什么？', en: 'Let me look … what were you thinking when you took it?' }],
    sticker: [{ zh: '这个表情像你。', en: 'That one looks like you.' }],
    voice: [{ zh: '听见了。声音比字暖和。', en: 'I heard you. A voice is warmer than letters.' }],
    fallback: [
      { zh: '嗯，后来呢？', en: 'Mm. And then?' },
      { zh: '这句我记下了，接着说。', en: 'I’m keeping that one. Go on.' },
      { zh: '说到这儿，你语气变了一点。', en: 'Your voice changed a little, just there.' },
    ],
  },
};
