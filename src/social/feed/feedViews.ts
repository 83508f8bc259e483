import type { FeedComment, FeedPerson, FeedPost } from '#core/api/feed.ts';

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

export type FeedAuthorView = Omit<FeedPerson, 'kind'>;

const toAuthorView = ({ id, name, avatarUrl }: FeedPerson): FeedAuthorView => ({ id, name, avatarUrl });

export interface FeedCommentView {
  id: string;
  momentId: string;
  authorId: string;
  authorType: FeedAuthorType;
  content: string;
  createdAt: string;
  author: FeedAuthorView | null;
  isSending?: boolean;
}

/** A comment in the form in which the views of a post show it. */
export const mapFeedComment = ({ postId, authorType, author, ...comment }: FeedComment): FeedCommentView => ({
  ...comment,
  momentId: postId,
  authorType: toFeedAuthorType(authorType),
  author: author && toAuthorView(author),
});

export interface FeedPostView extends Omit<FeedPost, 'authorType' | 'author' | 'recentLikers' | 'topicName'> {
  authorType: FeedAuthorType;
  author: FeedAuthorView | null;
  recentLikers: (FeedAuthorView & { type: FeedAuthorType })[];
}

export const mapFeedPostForView = ({
  authorType,
  author,
  recentLikers,
  topicName,
  ...post
}: FeedPost): FeedPostView => ({
  ...post,
  authorType: toFeedAuthorType(authorType),
  author: author && toAuthorView(author),
  recentLikers: recentLikers.map((liker) => ({ ...toAuthorView(liker), type: toFeedAuthorType(liker.kind) })),
});

export const joinLikerNames = (likers: readonly { name: string }[]): string =>
  likers
    .map(({ name }) => name)
    .filter(Boolean)
    .join('、');
