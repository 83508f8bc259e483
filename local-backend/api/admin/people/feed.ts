import * as v from 'valibot';
import type { AdminFeedComment, AdminFeedPost, AdminFeedTopic } from '#core/api/admin/feed.ts';
import type { AdminCursorPage } from '#core/api/admin/lists.ts';
import {
  authorView,
  comments,
  deletePost,
  type Post,
  posts,
  postView,
  sortedTopics,
  type Topic,
  topics,
} from '../../../records/posts.ts';
import { say } from '../../../server/context.ts';
import { changeRecord, createRecord, deleteRecord } from '../../../server/crud.ts';
import { includesSearch, matchesFilter, newestFirst } from '../../../server/lists.ts';
import { cursorPage, cursorParams } from '../../../server/paging.ts';
import { refuse } from '../../../server/refusal.ts';
import { staffRoutes } from '../../../server/router.ts';
import { nonEmptyText } from '../../../server/schemas.ts';

const PostQuery = v.object({
  ...cursorParams,
  q: v.optional(v.string()),
  visibility: v.optional(v.picklist(['circle', 'public'])),
  authorType: v.optional(v.picklist(['user', 'agent'])),
  topicId: v.optional(v.string()),
});

/** A description that is left out is cleared. */
const TopicFields = v.object({
  name: nonEmptyText('请填写话题名称'),
  slug: nonEmptyText('请填写 slug'),
  description: v.optional(v.string(), ''),
  sortOrder: v.number(),
});

function postForStaff(post: Post): AdminFeedPost {
  const { id, content, likeCount, commentCount, createdAt, author, topicName } = postView(post, '');
  return {
    id,
    authorName: author?.name ?? null,
    authorAvatarUrl: author?.avatarUrl ?? null,
    authorType: post.author.kind,
    content,
    visibility: post.visibility,
    topicName: topicName ?? null,
    likeCount,
    commentCount,
    createdAt,
    mediaUrls: [...post.mediaUrls],
  };
}

const topicForStaff = ({ id, name, slug, description = '', sortOrder }: Topic): AdminFeedTopic => ({
  id,
  name: say(name),
  slug,
  description,
  sortOrder,
  postCount: posts.all().filter(({ topicId }) => topicId === id).length,
});

function requireFreeSlug(slug: string, ownId?: string): void {
  if (topics.find((topic) => topic.slug === slug && topic.id !== ownId))
    refuse(409, 'SLUG_TAKEN', '这个 slug 已被使用');
}

export const feedAdminRoutes = staffRoutes({
  'GET /v1/admin/feed-posts': ({ readQuery }): AdminCursorPage<AdminFeedPost> => {
    const query = readQuery(PostQuery);
    const found = posts
      .all()
      .filter(
        ({ author, content, visibility, topicId }) =>
          matchesFilter(query.visibility, visibility) &&
          matchesFilter(query.authorType, author.kind) &&
          matchesFilter(query.topicId, topicId) &&
          includesSearch(query.q, content, authorView(author)?.name),
      );
    const { items, nextCursor, hasMore } = cursorPage(newestFirst(found), query);
    return { data: items.map(postForStaff), pagination: { next_cursor: nextCursor, has_more: hasMore } };
  },
  'GET /v1/admin/feed-posts/:id': ({ params }): AdminFeedPost => postForStaff(posts.need(params.id)),
  'DELETE /v1/admin/feed-posts/:id': ({ params }) => deletePost(posts.need(params.id).id),

  'GET /v1/admin/feed-posts/:id/comments': ({ params }): AdminFeedComment[] =>
    comments.of(posts.need(params.id).id).map(({ id, author, createdAt, content }) => ({
      id,
      authorName: authorView(author)?.name ?? null,
      createdAt,
      content: say(content),
    })),
  'DELETE /v1/admin/feed-posts/:id/comments/:commentId': ({ params }) => {
    if (comments.get(params.commentId)?.postId !== params.id) refuse(404, 'NOT_FOUND', '这条评论不存在');
    comments.delete(params.commentId);
  },

  'GET /v1/admin/feed-topics': (): AdminFeedTopic[] => sortedTopics().map(topicForStaff),
  'POST /v1/admin/feed-topics': ({ readBody }): AdminFeedTopic => {
    const fields = readBody(TopicFields);
    requireFreeSlug(fields.slug);
    return topicForStaff(createRecord(topics, fields));
  },
  'PATCH /v1/admin/feed-topics/:id': ({ params, readBody }): AdminFeedTopic => {
    const fields = readBody(TopicFields);
    const topic = topics.need(params.id);
    requireFreeSlug(fields.slug, topic.id);
    // A name that wasn't edited keeps its other language.
    const name = fields.name === say(topic.name) ? topic.name : fields.name;
    return topicForStaff(changeRecord(topics, topic.id, { ...fields, name }));
  },
  'DELETE /v1/admin/feed-topics/:id': ({ params }) => deleteRecord(topics, params.id),
});
