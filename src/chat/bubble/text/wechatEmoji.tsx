import { type ReactNode, useState } from 'react';
import { cutText, inline } from './pieces.ts';

/** The names of all emoji, by the folder of their pictures. */
const names = {
  face: '微笑 撇嘴 色 发呆 得意 流泪 害羞 闭嘴 睡 大哭 尴尬 发怒 调皮 呲牙 惊讶 难过 囧 抓狂 吐 偷笑 愉快 白眼 傲慢 困 惊恐 憨笑 悠闲 咒骂 疑问 嘘 晕 衰 骷髅 敲打 再见 擦汗 抠鼻 鼓掌 坏笑 右哼哼 鄙视 委屈 快哭了 阴险 亲亲 可怜 笑脸 生病 脸红 破涕为笑 恐惧 失望 无语 嘿哈 捂脸 机智 皱眉 耶 吃瓜 加油 汗 天啊 Emm 社会社会 旺柴 好的 打脸 哇 翻白眼 666 让我看看 叹气 苦涩 裂开 奸笑',
  gesture: '握手 胜利 抱拳 勾引 拳头 OK 合十 强 拥抱 弱',
  animal: '猪头 跳跳 发抖 转圈',
  blessing: '庆祝 礼物 红包 發 福 烟花 爆竹',
  other: '嘴唇 爱心 心碎 啤酒 咖啡 蛋糕 凋谢 菜刀 炸弹 便便 太阳 月亮 玫瑰',
};

/** What people and characters also write for them. */
const otherNames = {
  破涕为笑: '笑哭 哭笑不得 笑cry',
  微笑: '微笑脸',
  旺柴: '狗头 doge',
  捂脸: '捂脸哭',
  恐惧: '害怕',
  愉快: '开心 高兴',
  大哭: '哭 呜呜 呜呜呜',
  流泪: '哭泣',
  发怒: '生气 愤怒',
  尴尬: '尬',
  无语: '无奈',
  叹气: '叹息',
  爱心: '心 红心 比心',
  难过: '伤心',
  玫瑰: '花 鲜花',
  强: '赞 点赞 大拇指',
  再见: '拜拜 再见了',
  拥抱: '抱抱',
  疑问: '思考 想',
  Emm: '嗯 嗯嗯',
  呲牙: '哈哈 哈哈哈',
  偷笑: '嘻嘻',
  委屈: '委屈巴巴',
  可怜: '可爱',
  害羞: '害',
  脸红: '脸红红 不好意思',
  吐: '吐了 恶心',
  困: '困了 瞌睡',
  睡: '睡觉',
  月亮: '晚安',
  太阳: '太阳公公 早安',
  啤酒: '干杯',
  庆祝: '庆祝一下 恭喜',
  發: '发财 恭喜发财',
  OK: 'ok',
  好的: '好 好吧',
  社会社会: '社会',
  666: '牛 厉害',
  苦涩: '苦',
  裂开: '裂了 碎了',
  心碎: '心碎了 碎',
};

interface WechatEmoji {
  name: string;
  category: string;
  path: string;
}

export const wechatEmojiTable: ReadonlyMap<string, WechatEmoji> = new Map(
  Object.entries(names).flatMap(([category, list]) =>
    list.split(' ').map((name) => [name, { name, category, path: `/wechat-emojis/${category}/${name}.png` }]),
  ),
);

export const wechatEmojiAliases: ReadonlyMap<string, string> = new Map(
  Object.entries(otherNames).flatMap(([name, list]) => list.split(' ').map((alias) => [alias, name])),
);

export const resolveWechatEmojiPath = (name: string): string | null =>
  wechatEmojiTable.get(wechatEmojiAliases.get(name) ?? name)?.path ?? null;

type EmojiSegment = { type: 'text'; content: string } | { type: 'emoji'; name: string; path: string };

export const splitWechatEmoji = (text: string): EmojiSegment[] =>
  cutText(text, /\[([^[\]]{1,6})\]/g, ([, name = '']): EmojiSegment | undefined => {
    const path = resolveWechatEmojiPath(name);
    return path === null ? undefined : { type: 'emoji', name, path };
  }).map((piece) => (typeof piece === 'string' ? { type: 'text', content: piece } : piece));

/** Falls back to its name in brackets, as it was written. */
function EmojiImage({ name, path }: Pick<WechatEmoji, 'name' | 'path'>) {
  const [failedPath, setFailedPath] = useState<string>();
  const written = `[${name}]`;
  if (failedPath === path) return written;
  return (
    <img
      src={path}
      alt={written}
      title={name}
      loading="lazy"
      draggable={false}
      onError={() => setFailedPath(path)}
      className="inline size-[1.25em] align-text-bottom"
    />
  );
}

const drawEmoji = (segment: EmojiSegment): ReactNode =>
  segment.type === 'text' ? segment.content : <EmojiImage name={segment.name} path={segment.path} />;

/** A text whose emoji, written as a name in square brackets, are pictures. */
export const WechatEmojiText = ({ text }: { text: string }): ReactNode =>
  text.includes('[') ? inline(splitWechatEmoji(text).map(drawEmoji)) : text;
