import { filledText, text, texts } from '#core/lib/read.ts';
import { amount, shape } from '#core/lib/shape.ts';

export const readAdminFeedPost = shape({
  id: text,
  authorName: filledText,
  authorAvatarUrl: filledText,
  authorType: text,
  content: text,
  visibility: text,
  topicName: filledText,
  likeCount: amount,
  commentCount: amount,
  createdAt: text,
  mediaUrls: texts,
});
export type AdminFeedPost = ReturnType<typeof readAdminFeedPost>;

export const readAdminFeedComment = shape({ id: text, authorName: filledText, createdAt: text, content: text });
export type AdminFeedComment = ReturnType<typeof readAdminFeedComment>;

export const readAdminFeedTopic = shape({
  id: text,
  name: text,
  slug: text,
  description: text,
  sortOrder: amount,
  postCount: amount,
});
export type AdminFeedTopic = ReturnType<typeof readAdminFeedTopic>;

export interface FeedTopicInput {
  name: string;
  slug: string;
  description?: string;
  sortOrder: number;
}
