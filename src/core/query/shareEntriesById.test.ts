import { expect, it } from 'vitest';
import { shareEntriesById } from './shareEntriesById.ts';

const list = [
  { id: 'a', unread: 0 },
  { id: 'b', unread: 0 },
];

it('keeps the list when nothing has changed', () => {
  const copy = list.map(({ id, unread }) => ({ id, unread }));
  expect(shareEntriesById(list, copy)).toBe(list);
});

it('keeps an entry that has only moved, and takes the one that has changed', () => {
  const after = [
    { id: 'b', unread: 1 },
    { id: 'a', unread: 0 },
  ];
  const shared = shareEntriesById(list, after);
  expect(shared).toEqual(after);
  expect(shared).toContain(list[0]);
});
