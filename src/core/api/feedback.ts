import { api } from '#core/http/request.ts';

export type FeedbackType =
  | 'product_issue'
  | 'bad_experience'
  | 'content_quality'
  | 'bug_report'
  | 'feature_request'
  | 'other';

interface FeedbackFields {
  feedbackType: FeedbackType;
  content: string;
  /** Where in the application the dialog was opened. */
  source: string;
  pagePath: string;
  platform: string;
}

export interface UserFeedback extends FeedbackFields {
  id: string;
  createdAt: string;
  userId: string;
  userLabel: string;
  attachments: { fileId: string; url: string; originalName: string }[];
  status: 'new' | 'processing' | 'resolved';
  adminNote: string | null;
}

export const submitFeedback = (body: FeedbackFields & { attachmentFileIds: string[] }) =>
  api.post<unknown>('/feedback', body);
