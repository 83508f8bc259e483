import * as v from 'valibot';
import type { FeedComment, FeedPage, FeedPost } from '#core/api/feed.ts';
import { demoWorld } from '../../demo/data.ts';
import { friendshipOf } from '../../records/friendships.ts';
import { comments, commentView, posts, postView, type Post } from '../../records/posts.ts';
import type { User } from '../../records/users.ts';
import { say } from '../../server/context.ts';
import { limitParam } from '../../server/paging.ts';
import { userRoutes } from '../../server/router.ts';

const PostsQuery = v.object({ cursor: v.optional(v.string()), before: v.optional(v.string()), limit: limitParam(20) });

/** A page of posts, newest first; the cursor is the time of the last one. */
function page(found: readonly Post[], user: User, query: v.InferOutput<typeof PostsQuery>): FeedPage {
  const before = query.cursor ?? query.before ?? '9';
  const older = found
    .filter(({ createdAt }) => createdAt < before)
    .toSorted((a, b) => (a.createdAt < b.createdAt ? 1 : -1));
  const shown = older.slice(0, query.limit);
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
  'GET /moments': ({ user, readQuery }): { moments: FeedPost[]; hasMore: boolean } => {
    const { posts: moments, nextCursor } = page(circle(user), user, readQuery(PostsQuery));
    return { moments, hasMore: nextCursor !== undefined };
  },
  'GET /v2/feed/circle': ({ user, readQuery }): FeedPage => page(circle(user), user, readQuery(PostsQuery)),
  'GET /v2/feed/public/recommended': ({ user, readQuery }): FeedPage => page(posts.all(), user, readQuery(PostsQuery)),
  'GET /v2/feed/topics': () => ({ topics: demoWorld.topics.map(({ id, name }) => ({ id, name: say(name) })) }),
  'GET /v2/feed/posts/:id': ({ user, params }): { post: FeedPost } => ({
    post: postView(posts.need(params.id), user.id),
  }),
  'GET /v2/feed/posts/:id/comments': ({ params, readQuery }): { comments: FeedComment[] } => {
    const { limit } = readQuery(v.object({ limit: limitParam(30) }));
    return { comments: comments.of(posts.need(params.id).id).slice(0, limit).map(commentView) };
  },
});
