import { useMutation } from '@tanstack/react-query';
import { adminCursorQuery } from '#admin/frame/data/adminCursorQuery.ts';
import { adminMutation } from '#admin/frame/data/adminMutation.ts';
import { adminQuery, endpoint, filledParams } from '#admin/frame/data/adminQuery.ts';
import { deleteRecord } from '#admin/frame/data/deleteRecord.ts';
import { fetchLatestRow } from '#admin/frame/data/fetchLatestRow.ts';
import { instantMutation } from '#admin/frame/data/instantMutation.ts';
import {
  type AdminFeedComment,
  readAdminFeedComment,
  readAdminFeedPost,
  readAdminFeedTopic,
} from '#core/api/admin/feed.ts';
import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { listOf } from '#core/lib/shape.ts';
import { feedQueryKeys } from '#core/query/keys.ts';
import type { MergeInto } from '#shell/forms/useRecordDraft.ts';
import { type TopicForm, toTopicForm, toTopicInput } from './topicForm.ts';

/** An empty one is no filter. */
export type AdminFeedPostFilters = Record<'q' | 'visibility' | 'authorType' | 'topicId', string>;

export const feedPostsKey = ['admin', 'feed-posts'] as const;
const topicsKey = ['admin', 'feed-topics'] as const;
const topicsPath = '/api/v1/admin/feed-topics';
const topicPath = (id: string) => apiPath`/api/v1/admin/feed-topics/${id}`;

export const useAdminFeedPosts = adminCursorQuery((limit: number, filters: AdminFeedPostFilters) => ({
  key: [...feedPostsKey, limit, filledParams(filters)],
  path: '/api/v1/admin/feed-posts',
  params: { limit, ...filters },
  readRow: readAdminFeedPost,
}));

export const useAdminFeedPost = adminQuery((id: string | null) => ({
  key: [...feedPostsKey, 'detail', id],
  path: endpoint`/api/v1/admin/feed-posts/${id}`,
  read: readAdminFeedPost,
}));

export const useAdminFeedPostComments = adminQuery((id: string | null) => ({
  key: [...feedPostsKey, 'comments', id],
  path: endpoint`/api/v1/admin/feed-posts/${id}/comments`,
  read: listOf(readAdminFeedComment),
}));

export const useDeleteAdminFeedPost = adminMutation({
  send: (id: string) => deleteRecord(apiPath`/api/v1/admin/feed-posts/${id}`),
  invalidates: [feedPostsKey, topicsKey, feedQueryKeys.all],
});

export const useDeleteAdminFeedComment = (postId: string) =>
  useMutation(
    instantMutation({
      queryKey: useAdminFeedPostComments.options(postId).queryKey,
      patch: (comments: AdminFeedComment[], deletedId: string) => comments.filter(({ id }) => id !== deletedId),
      mutationFn: (id) => deleteRecord(apiPath`/api/v1/admin/feed-posts/${postId}/comments/${id}`),
      alsoInvalidates: [feedPostsKey, feedQueryKeys.all],
    }),
  );

export const useAdminFeedTopics = adminQuery(() => ({
  key: topicsKey,
  path: topicsPath,
  read: listOf(readAdminFeedTopic),
}));

export const useCreateAdminFeedTopic = adminMutation({
  send: (form: TopicForm) => api.post(topicsPath, toTopicInput(form)),
  invalidates: [topicsKey, feedQueryKeys.all],
});

export const useUpdateAdminFeedTopic = adminMutation({
  async send({ id, mergeInto }: { id: string; mergeInto: MergeInto<TopicForm> }) {
    const stored = await fetchLatestRow(useAdminFeedTopics.options(), id);
    return api.patch(topicPath(id), toTopicInput(mergeInto(toTopicForm(stored))));
  },
  invalidates: [topicsKey, feedPostsKey, feedQueryKeys.all],
});

export const useDeleteAdminFeedTopic = adminMutation({
  send: (id: string) => deleteRecord(topicPath(id)),
  invalidates: [topicsKey, feedPostsKey, feedQueryKeys.all],
});
