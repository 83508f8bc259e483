import { nonEmptyText, text, texts } from '#core/lib/read.ts';
import { numberOrZero, shape } from '#core/lib/shape.ts';

export const readAdminFeedPost = shape({
  id: text,
  authorName: nonEmptyText,
  authorAvatarUrl: nonEmptyText,
  authorType: text,
  content: text,
  visibility: text,
  topicName: nonEmptyText,
  likeCount: numberOrZero,
  commentCount: numberOrZero,
  createdAt: text,
  mediaUrls: texts,
});
export type AdminFeedPost = ReturnType<typeof readAdminFeedPost>;

export const readAdminFeedComment = shape({ id: text, authorName: nonEmptyText, createdAt: text, content: text });
export type AdminFeedComment = ReturnType<typeof readAdminFeedComment>;

export const readAdminFeedTopic = shape({
  id: text,
  name: text,
  slug: text,
  description: text,
  sortOrder: numberOrZero,
  postCount: numberOrZero,
});
export type AdminFeedTopic = ReturnType<typeof readAdminFeedTopic>;

export interface FeedTopicInput {
  name: string;
  slug: string;
  description?: string;
  sortOrder: number;
}
