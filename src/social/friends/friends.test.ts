import { expect, test } from 'vitest';
import type { FriendshipRequest } from '#core/api/friends.ts';
import { countPendingFriendRequests, groupFriendRequestsByKind } from './friendRequests.ts';
import { describeLastInteraction } from './relationshipTexts.ts';

const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();

test.each([
  [null, '刚刚建立'],
  ['yesterday', '最近有互动'],
  [minutesAgo(-5), '刚刚互动'],
  [minutesAgo(59), '59 分钟前互动'],
  [minutesAgo(90), '1 小时前互动'],
  [minutesAgo(24 * 60), '1 天前互动'],
])('a last interaction at %s reads %s', (time, text) => {
  expect(describeLastInteraction(time)).toBe(text);
});

test('requests are sorted by the kind of the other side, and only waiting ones count', () => {
  const request = (id: string, fromKind: string, status: string): FriendshipRequest => ({
    id,
    fromKind,
    fromId: 'from',
    toKind: 'user',
    toId: 'to',
    status,
    createdAt: '',
  });
  const requests = [
    request('a', 'agent', 'pending'),
    request('b', 'team', 'pending'),
    request('c', 'user', 'accepted'),
  ];
  expect(groupFriendRequestsByKind(requests, 'received')).toMatchObject({
    agent: [{ id: 'a' }],
    user: [{ id: 'b' }, { id: 'c' }],
  });
  expect(countPendingFriendRequests(requests, 'received')).toEqual({ agent: 1, user: 1 });
  expect(countPendingFriendRequests(requests, 'sent')).toEqual({ agent: 0, user: 2 });
});
