import { nonEmptyText, oneOf, text } from '#core/lib/read.ts';
import { numberOrZero, listOf, shape } from '#core/lib/shape.ts';
import type { UserFeedback } from '../feedback.ts';

const TYPES = ['product_issue', 'bad_experience', 'content_quality', 'bug_report', 'feature_request'] as const;

export const readUserFeedback = shape<UserFeedback>({
  id: text,
  createdAt: text,
  platform: text,
  userLabel: text,
  userId: text,
  feedbackType: (type) => oneOf(TYPES, type, 'other'),
  source: text,
  content: text,
  pagePath: text,
  attachments: listOf(shape({ fileId: text, url: text, originalName: text })),
  status: (status) => oneOf(['processing', 'resolved'], status, 'new'),
  adminNote: nonEmptyText,
});

export const readFeedbackTotals = shape({
  total: numberOrZero,
  today: numberOrZero,
  pending: numberOrZero,
  withImages: numberOrZero,
});
export type FeedbackTotals = ReturnType<typeof readFeedbackTotals>;
