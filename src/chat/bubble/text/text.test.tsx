import { readdirSync } from 'node:fs';
import type { ReactNode } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { renderLightNovelText } from './lightNovel.tsx';
import { renderMessageText, renderPlainMessageText } from './messageText.tsx';
import { resolveWechatEmojiPath, wechatEmojiAliases, wechatEmojiTable } from './wechatEmoji.tsx';

/** Looks are left out, but for what tells weight. */
const html = (node: ReactNode) =>
  renderToStaticMarkup(node)
    .replaceAll(/ class="([^"]*)"/g, (_, names: string) => (names.includes('font-medium') ? ' strong' : ''))
    .replaceAll(/ (title|loading|draggable|target|rel)="[^"]*"/g, '');

const face = (name: string, alt = name) => `<img src="/wechat-emojis/face/${name}.png" alt="[${alt}]"/>`;

test.each([
  ['*点点头*好呀', '<span data-testid="a">（点点头）</span>好呀'],
  ['**点点头**好呀', '<strong>点点头</strong>好呀'],
  ['*（坐下）*', '<span data-testid="a">（坐下）</span>'],
  [
    '（笑）(笑)\n*a*（b）',
    '<span data-testid="a">（笑）</span>(笑)<br/><span data-testid="a-2">（a）</span><span data-testid="a-3">（b）</span>',
  ],
  ['开着的*星号（和括号', '开着的*星号（和括号'],
  ['[微笑][笑哭][不存在][一二三四五六七]', `${face('微笑')}${face('破涕为笑', '笑哭')}[不存在][一二三四五六七]`],
  [
    '`**x**` [here](https://a.b) [there](javascript:x)',
    '<code>**x**</code> <a href="https://a.b">here</a> <a href="#">there</a>',
  ],
  ['one <br/> two, I <3 you (>_<)', 'one  two, I &lt;3 you (&gt;_&lt;)'],
])('a character writes %s', (text, expected) => {
  expect(html(renderMessageText(text, 'a'))).toBe(expected);
});

test('what people write has emoji, but no markup', () => {
  expect(html(renderPlainMessageText('*a* **b**\n[微笑] <b>'))).toBe(`*a* **b**<br/>${face('微笑')} &lt;b&gt;`);
});

test('a light novel sets apart who speaks', () => {
  const text = '她说：“走吧。”又说“阿林：走！”\r\n\r\n“阿林：走！”\n \n（雨停了）';
  expect(html(renderLightNovelText(text))).toBe(
    '<div data-testid="chat-light-novel-content">' +
      '<p>她说：“走吧。”又说<span strong>“阿林：走！”</span></p>' +
      '<p strong><span strong>“阿林：走！”</span></p>' +
      '<p>（雨停了）</p></div>',
  );
});

test('each emoji has a picture, and each alias leads to one', () => {
  const pictures = readdirSync('public/wechat-emojis', { recursive: true }).map(
    (path) => `/wechat-emojis/${String(path)}`,
  );
  const paths = [...wechatEmojiTable.values()].map(({ path }) => path);
  expect(paths.toSorted()).toEqual(pictures.filter((path) => path.endsWith('.png')).toSorted());
  for (const name of wechatEmojiAliases.keys()) expect(resolveWechatEmojiPath(name), name).not.toBeNull();
});
