import * as v from 'valibot';
import type { UserFeedback } from '#core/api/feedback.ts';
import { say } from '../server/context.ts';
import type { Stamps } from '../server/crud.ts';
import { collection } from '../server/store.ts';
import { users } from '../server/users.ts';
import { files, fileUrl } from './files.ts';

export const FeedbackKind = v.picklist([
  'product_issue',
  'bad_experience',
  'content_quality',
  'bug_report',
  'feature_request',
  'other',
]);
export const FeedbackStatus = v.picklist(['new', 'processing', 'resolved']);

export interface Feedback extends Stamps, Omit<UserFeedback, 'userLabel' | 'attachments'> {
  attachmentFileIds: readonly string[];
}

export const feedbackRecords = collection<Feedback>('feedback');

export const feedbackView = ({ attachmentFileIds, ...feedback }: Feedback): UserFeedback => ({
  ...feedback,
  userLabel: say(users.get(feedback.userId)?.nickname ?? feedback.userId),
  attachments: attachmentFileIds.flatMap((fileId) => {
    const file = files.get(fileId);
    return file ? [{ fileId, url: fileUrl(file), originalName: file.originalName }] : [];
  }),
});
