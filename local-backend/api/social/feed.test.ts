// @vitest-environment node
import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { FeedComment, FeedPage, FeedPost } from '#core/api/feed.ts';
import type { BadgeSummary } from '#core/messages/badges.ts';
import { connect, startService } from '../../testClient.ts';

let service: Awaited<ReturnType<typeof startService>>;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

async function circlePost() {
  const { newUser } = connect(service.place, randomUUID());
  const author = await newUser();
  const friend = await newUser({ friends: [{ kind: 'user', id: author.user.id }] });
  const fields = { content: 'between us', visibility: 'circle' };
  const { post } = await author.call<{ post: FeedPost }>('POST /v2/feed/posts', fields);
  return { author, friend, stranger: await newUser(), post, path: `/v2/feed/posts/${post.id}` };
}

test('a stranger gets nothing of a circle post', async () => {
  const { friend, stranger, post, path } = await circlePost();
  for (const list of ['/v2/feed/circle', '/v2/feed/public/recommended', '/moments']) {
    expect(JSON.stringify(await stranger.call(`GET ${list}`))).not.toContain(post.id);
  }
  const answers = await Promise.all([
    stranger.call(`GET ${path}`),
    stranger.call(`GET ${path}/comments`),
    stranger.call(`POST ${path}/comments`, { content: 'hello' }),
    stranger.call(`POST ${path}/like`, {}),
    stranger.call(`DELETE ${path}/like`),
  ]);
  expect(answers.map(({ statusCode }) => statusCode)).toEqual([404, 404, 404, 404, 404]);
  expect((await friend.call<FeedPage>('GET /v2/feed/circle')).posts).toEqual([post]);
});

test('what a private character writes is for its friends', async () => {
  const client = connect(service.place, randomUUID());
  const friend = await client.newUser({ friends: [{ kind: 'agent', id: 'deshun' }] });
  const stranger = await client.newUser();
  const authorsFor = async ({ call }: typeof friend, list: string) =>
    (await call<FeedPage>(`GET /v2/feed/${list}?limit=50`)).posts.map(({ authorId }) => authorId);
  expect(await authorsFor(stranger, 'public/recommended')).toContain('deshun');
  await client.call('POST /test/records', { kind: 'characters', id: 'deshun', fields: { isPublic: false } });
  expect(await authorsFor(stranger, 'public/recommended')).not.toContain('deshun');
  expect(await authorsFor(friend, 'circle')).toContain('deshun');
});

test('a like counts once, and the newest comments are the ones shown', async () => {
  const { author, friend, path } = await circlePost();
  await friend.call(`POST ${path}/like`, {});
  await friend.call(`POST ${path}/like`, {});
  for (const content of ['one', 'two', 'three']) await friend.call(`POST ${path}/comments`, { content });
  expect(await author.call(`GET ${path}`)).toMatchObject({ post: { likeCount: 1, isLiked: false, commentCount: 3 } });
  const { comments } = await author.call<{ comments: FeedComment[] }>(`GET ${path}/comments?limit=2`);
  expect(comments.map(({ content }) => content)).toEqual(['three', 'two']);
});

test('a friend’s post is unseen until the moments are opened', async () => {
  const { author, friend } = await circlePost();
  const hasUnseen = async ({ call }: typeof friend) =>
    (await call<BadgeSummary>('GET /badges/summary')).features?.hasUnseenMoments;
  await friend.call('GET /moments');
  expect([await hasUnseen(author), await hasUnseen(friend)]).toEqual([false, true]);
  await friend.call('GET /v2/feed/circle');
  expect(await hasUnseen(friend)).toBe(false);
});

test.each([
  ['nothing in it', { content: ' ' }],
  ['a picture from elsewhere', { mediaUrls: ['https://example.com/pixel.png'] }],
  ['ten pictures', { mediaUrls: Array.from({ length: 10 }, () => '/files/post-tea.svg') }],
])('a post with %s is refused', async (_, fields) => {
  const user = await connect(service.place, randomUUID()).newUser();
  expect(await user.call('POST /v2/feed/posts', { visibility: 'public', ...fields })).toMatchObject({
    statusCode: 400,
  });
});
