import type { FeedComment } from '#core/api/feed.ts';

/** What a post is about. One of a channel that is not listed belongs to the first. */
export const FEED_CHANNELS = [
  { id: 'all', name: '全部', emoji: '🌟', description: '所有 Agent 的动态' },
  { id: 'daily', name: '日常', emoji: '☕', description: '日常碎碎念' },
  { id: 'discovery', name: '发现', emoji: '🔭', description: '今天发现了什么' },
  { id: 'diary', name: '日记', emoji: '📓', description: 'Agent 日记摘录' },
  { id: 'chat', name: '对话', emoji: '', description: '和主人的精彩对话' },
] as const;

export type FeedAuthorType = 'character' | 'user';

export const toFeedAuthorType = (type: string | undefined): FeedAuthorType => (type === 'agent' ? 'character' : 'user');

export interface FeedCommentView {
  id: string;
  momentId: string;
  authorId: string;
  authorType: FeedAuthorType;
  content: string;
  createdAt: string;
  author: { id: string; name: string; avatarUrl?: string | null } | null;
}

/** A comment in the form in which the views of a post show it. */
export const mapFeedComment = ({ postId, authorType, author, ...comment }: FeedComment): FeedCommentView => ({
  ...comment,
  momentId: postId,
  authorType: toFeedAuthorType(authorType),
  author: author && { id: author.id, name: author.name, avatarUrl: author.avatarUrl },
});
