import * as v from 'valibot';
import type { UserFeedback } from '#core/api/feedback.ts';
import { FeedbackKind, feedbackRecords, feedbackView } from '../../records/feedback.ts';
import { files } from '../../records/files.ts';
import { createRecord } from '../../server/crud.ts';
import { refuse } from '../../server/refusal.ts';
import { userRoutes } from '../../server/router.ts';
import { lengths } from '../../server/schemas.ts';

const origin = v.pipe(v.string(), lengths.origin);
const NewFeedback = v.object({
  feedbackType: FeedbackKind,
  content: v.pipe(v.string(), lengths.feedback),
  source: origin,
  pagePath: origin,
  platform: origin,
  attachmentFileIds: v.pipe(v.array(v.string()), v.maxLength(3)),
});

export const feedbackRoutes = userRoutes({
  'POST /feedback': ({ user, readBody }): { feedback: UserFeedback } => {
    const fields = readBody(NewFeedback);
    if (fields.attachmentFileIds.some((id) => files.need(id).ownerId !== user.id)) return refuse(403, 'FORBIDDEN');
    const feedback = createRecord(feedbackRecords, { ...fields, userId: user.id, status: 'new', adminNote: null });
    return { feedback: feedbackView(feedback) };
  },
});
