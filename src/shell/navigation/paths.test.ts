import { expect, it } from 'vitest';
import { paths, senderProfilePath } from './paths.ts';

it.each([
  [paths.privateChat('../admin?x#y'), '/messages/..%2Fadmin%3Fx%23y'],
  [paths.editWorkspaceMode(':mode$&', 'quick'), '/characters/%3Amode%24%26/edit-workspace/quick'],
  [paths.addFriend('a&view=b'), '/messages?view=contacts&add_friend=a%26view%3Db'],
])('an id stays in its place: %s', (path, expected) => expect(path).toBe(expected));

it.each([
  ['user', 'me', '/profile'],
  ['user', 'ning', '/p/user/ning'],
  ['agent', 'me', '/p/character/me'],
])('the sender %s %s leads to %s', (kind, id, path) =>
  expect(senderProfilePath({ kind, id }, { currentUserId: 'me' })).toBe(path),
);
