import { demoWorld } from '../../demo/data.ts';
import { friendshipOf } from '../../records/friendships.ts';
import { comments, commentView, posts, postView, type Post } from '../../records/posts.ts';
import type { User } from '../../records/users.ts';
import { say } from '../../server/context.ts';
import { userRoutes } from '../../server/router.ts';

const PAGE = 20;

/** A page of posts, newest first; the cursor is the time of the last one. */
function page(found: readonly Post[], user: User, query: Readonly<Record<string, string | undefined>>) {
  const before = query['cursor'] ?? query['before'] ?? '9';
  const older = found
    .filter(({ createdAt }) => createdAt < before)
    .toSorted((a, b) => (a.createdAt < b.createdAt ? 1 : -1));
  const shown = older.slice(0, Number(query['limit'] ?? PAGE));
  const nextCursor = shown.length < older.length ? shown.at(-1)?.createdAt : undefined;
  return { posts: shown.map((post) => postView(post, user.id)), ...(nextCursor && { nextCursor }) };
}

const circle = (user: User): Post[] =>
  posts
    .all()
    .filter(
      ({ author }) => author.id === user.id || friendshipOf({ kind: 'user', id: user.id }, author)?.status === 'friend',
    );

export const feedRoutes = userRoutes({
  'GET /moments': ({ user, query }) => {
    const { posts: moments, nextCursor } = page(circle(user), user, query);
    return { moments, hasMore: nextCursor !== undefined };
  },
  'GET /v2/feed/circle': ({ user, query }) => page(circle(user), user, query),
  'GET /v2/feed/public/recommended': ({ user, query }) => page(posts.all(), user, query),
  'GET /v2/feed/topics': () => ({ topics: demoWorld.topics.map(({ id, name }) => ({ id, name: say(name) })) }),
  'GET /v2/feed/posts/:id': ({ user, params }) => ({ post: postView(posts.need(params.id), user.id) }),
  'GET /v2/feed/posts/:id/comments': ({ params, query }) => ({
    comments: comments
      .of(posts.need(params.id).id)
      .slice(0, Number(query['limit'] ?? 30))
      .map(commentView),
  }),
});
