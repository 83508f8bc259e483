import type { AdminFeedTopic, FeedTopicInput } from '#core/api/admin/feed.ts';

export type TopicForm = Required<FeedTopicInput>;

export const toTopicForm = (topic: Partial<AdminFeedTopic> = {}): TopicForm => ({
  name: topic.name ?? '',
  slug: topic.slug ?? '',
  description: topic.description ?? '',
  sortOrder: topic.sortOrder ?? 0,
});

export const toTopicInput = (form: TopicForm): FeedTopicInput => ({
  ...form,
  description: form.description || undefined,
});
