import * as v from 'valibot';
import { campaigns } from '../../records/campaigns.ts';
import { featureFlags, FlagRule, FlagStatus, FlagType } from '../../records/featureFlags.ts';
import { FeedbackKind, feedbackRecords, FeedbackStatus } from '../../records/feedback.ts';
import { createRecord } from '../../server/crud.ts';
import { demoList, demoTime } from '../read.ts';

export function loadCampaign(): void {
  const title = '领取一个住在微信里的搭子';
  const subtitle = '回答几个问题，把一个有个性的角色接入你的微信。';
  createRecord(campaigns, {
    title,
    subtitle,
    slug: 'wechat-buddy',
    status: 'published',
    moduleKey: 'wechat_buddy',
    ctaText: '开始领取',
    shareTitle: title,
    shareDescription: subtitle,
    config: { theme: 'wechat_buddy' },
  });
}

const SampleFlag = v.object({
  key: v.string(),
  name: v.string(),
  description: v.string(),
  flagType: FlagType,
  status: FlagStatus,
  value: v.boolean(),
  owner: v.string(),
  metadata: FlagRule,
  expiresAt: v.nullable(demoTime),
  updatedAt: demoTime,
  updatedBy: v.string(),
});

export function loadFeatureFlags(): void {
  for (const { key, ...flag } of demoList('operations', 'featureFlags', SampleFlag))
    featureFlags.put({ id: key, ...flag });
}

const SampleFeedback = v.object({
  id: v.string(),
  createdAt: demoTime,
  userId: v.string(),
  platform: v.string(),
  feedbackType: FeedbackKind,
  source: v.string(),
  pagePath: v.string(),
  content: v.string(),
  status: FeedbackStatus,
  adminNote: v.nullable(v.string()),
  attachments: v.array(v.object({ fileId: v.string() })),
});

export function loadFeedback(): void {
  for (const { attachments, ...feedback } of demoList('operations', 'feedback', SampleFeedback)) {
    const attachmentFileIds = attachments.map(({ fileId }) => fileId);
    feedbackRecords.put({ ...feedback, attachmentFileIds, updatedAt: feedback.createdAt });
  }
}
