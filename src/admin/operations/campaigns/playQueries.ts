import { adminMutation } from '#admin/frame/data/adminMutation.ts';
import { adminQuery, endpoint } from '#admin/frame/data/adminQuery.ts';
import {
  type MarketingPlayInput,
  readMarketingPlay,
  readMarketingPlaySession,
} from '#core/api/admin/marketingPlays.ts';
import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { inField, listOf } from '#core/lib/shape.ts';

const path = '/api/v1/admin/marketing-plays';
const key = ['admin', 'marketing-plays'] as const;

export const useAdminMarketingPlays = adminQuery(() => ({
  key,
  path,
  read: inField('plays', listOf(readMarketingPlay)),
}));

export const useAdminMarketingPlaySessions = adminQuery((id: string | undefined, limit: number = 50) => ({
  key: [...key, id, 'sessions', limit],
  path: endpoint`/api/v1/admin/marketing-plays/${id}/sessions`,
  params: { limit },
  read: inField('sessions', listOf(readMarketingPlaySession)),
}));

export const useCreateAdminMarketingPlay = adminMutation({
  send: (fields: MarketingPlayInput) => api.post(path, fields).then(inField('play', readMarketingPlay)),
  invalidates: [key],
});

export const useUpdateAdminMarketingPlay = adminMutation({
  send: ({ id, payload }: { id: string; payload: Partial<MarketingPlayInput> }) =>
    api.patch(apiPath`/api/v1/admin/marketing-plays/${id}`, payload),
  invalidates: [key],
});

export const usePublishAdminMarketingPlay = adminMutation({
  send: (id: string) => api.post(apiPath`/api/v1/admin/marketing-plays/${id}/publish`, {}),
  invalidates: [key],
});
