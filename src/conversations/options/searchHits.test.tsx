import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { highlightSearchMatch, searchResultSenderLabel } from './searchHits.tsx';

test.each([
  ['见 A.B 和 a.b', ' A.b ', '见 <mark>A.B</mark> 和 <mark>a.b</mark>'],
  ['AxB', 'A.b', 'AxB'],
  ['什么都没有', '  ', '什么都没有'],
  ['(1+1)', '(1+', '<mark>(1+</mark>1)'],
])('in "%s" "%s" is marked as it is written', (text, query, marked) => {
  expect(renderToStaticMarkup(highlightSearchMatch(text, query)).replaceAll(/ class="[^"]*"/g, '')).toBe(marked);
});

test.each([
  [{ senderType: 'user', senderId: 'me', senderName: 'Ning' }, '我'],
  [{ senderType: 'user', senderId: 'pei', senderName: 'Pei' }, 'Pei'],
  [{ senderType: 'user', senderId: 'known' }, '老熟人'],
  [{ senderType: 'user' }, '用户'],
  [{ senderType: 'agent', senderId: 'known' }, '老熟人'],
  [{ senderType: 'agent', senderId: 'me' }, '科乔'],
])('%o was said by %s', (sender, label) => {
  const hit = { messageId: 'm', source: 'chat', content: '', createdAt: '', ...sender };
  const names = { currentUserId: 'me', memberNameMap: new Map([['known', '老熟人']]), agentName: '科乔' };
  expect(searchResultSenderLabel(hit, names)).toBe(label);
});
