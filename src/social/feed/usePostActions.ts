import { useMutation, useMutationState, useQuery, type UseQueryResult } from '@tanstack/react-query';
import { useStore } from 'zustand';
import type { FeedPost } from '#core/api/feed.ts';
import { ApiError } from '#core/http/apiError.ts';
import { AuthStore } from '#core/session/authStore.ts';
import { feedPostCommentsQuery, submitFeedComment, toggleFeedPostLike, type CommentToSend } from './feedQueries.ts';
import { mapFeedComment, type FeedCommentView } from './feedViews.ts';

const needsSignIn = (error: unknown) => error instanceof ApiError && error.statusCode === 401;

/** Liking a post and commenting on it. `onNotice` gets the text of a failure. */
export function usePostActions(post: FeedPost, onNotice: (text: string) => void) {
  const like = useMutation({
    ...toggleFeedPostLike,
    onError: (error) => onNotice(needsSignIn(error) ? '请先登录后再点赞' : '点赞失败，请稍后再试'),
  });
  const comment = useMutation({
    ...submitFeedComment,
    onError: (error) => onNotice(needsSignIn(error) ? '请先登录后再评论' : '评论失败，请稍后再试'),
  });
  return {
    toggleLike: () => {
      if (!like.isPending) like.mutate(post);
    },
    /** Rejects when the comment was not stored. */
    sendComment: (text: string) => comment.mutateAsync({ postId: post.id, text }),
  };
}

export type PostComments = UseQueryResult<FeedCommentView[]>;

/** The comments of a post, the newest first: those that the user is still sending stand above all others. */
export function usePostComments(postId: string, enabled = true): PostComments {
  const user = useStore(AuthStore, (state) => state.user);
  const sending = useMutationState({
    filters: { mutationKey: submitFeedComment.mutationKey, status: 'pending' },
    select: ({ state }) => ({ ...(state.variables as CommentToSend), submittedAt: state.submittedAt }),
  });
  const ownComments = sending
    .filter((comment) => comment.postId === postId)
    .map(({ text, submittedAt }): FeedCommentView => ({
      id: `sending ${submittedAt}`,
      momentId: postId,
      authorId: user?.id ?? '',
      authorType: 'user',
      content: text,
      createdAt: new Date(submittedAt).toISOString(),
      author: user && { id: user.id, name: user.nickname ?? '', avatarUrl: user.avatarUrl },
      isSending: true,
    }))
    .reverse();
  return useQuery({
    ...feedPostCommentsQuery(postId),
    select: (comments) => [...ownComments, ...comments.map(mapFeedComment)],
    enabled,
  });
}
