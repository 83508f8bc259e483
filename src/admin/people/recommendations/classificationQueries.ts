import { adminMutation } from '#admin/frame/data/adminMutation.ts';
import { adminQuery, endpoint } from '#admin/frame/data/adminQuery.ts';
import {
  readClassificationList,
  readRecommendationPreview,
  readUserPreferenceList,
} from '#core/api/admin/classifications.ts';
import { api, longTimeout } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { numberOrZero, shape } from '#core/lib/shape.ts';

const PREVIEW_STALE_TIME_MS = 10_000;

const key = ['admin', 'classifications'] as const;
const path = '/v1/admin/classifications';
const readQueued = shape({ queued: numberOrZero });

export const useAdminClassifications = adminQuery(() => ({ key, path, read: readClassificationList }));

export const useClassifyAdminTemplate = adminMutation({
  send: (id: string) => api.post(apiPath`/v1/admin/classifications/${id}/classify`, {}, longTimeout),
  invalidates: [key],
});

export const useClassifyAdminPendingTemplates = adminMutation({
  send: async () => readQueued(await api.post(`${path}/classify-pending`, {})),
  invalidates: [key],
});

export const useClassifyAdminStaleTemplates = adminMutation({
  send: async () => readQueued(await api.post(`${path}/classify-stale`, {})),
  invalidates: [key],
});

export const useAdminUserPreferences = adminQuery(() => ({
  key: ['admin', 'user-preferences'],
  path: '/v1/admin/user-preferences',
  read: readUserPreferenceList,
}));

export const useAdminRecommendationPreview = adminQuery((userId: string | null) => ({
  key: ['admin', 'recommendation-preview', userId],
  path: endpoint`/v1/admin/recommendation-preview/${userId}`,
  read: readRecommendationPreview,
  staleTime: PREVIEW_STALE_TIME_MS,
}));
