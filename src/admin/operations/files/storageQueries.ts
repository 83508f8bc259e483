import { adminMutation } from '#admin/frame/data/adminMutation.ts';
import { adminQuery } from '#admin/frame/data/adminQuery.ts';
import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import {
  type OssLocation,
  readOssEntry,
  readReconcileApplyResult,
  readReconcileCapabilities,
  readReconcilePlan,
  readReconcileScan,
  type ReconcileScope,
} from '#core/api/admin/objectStorage.ts';
import { api, longTimeout } from '#core/http/request.ts';
import { inField, listOf } from '#core/lib/shape.ts';
import { filesKey } from './fileQueries.ts';

export const BUCKETS = labelTable({ public: 'Public Bucket', private: 'Private Bucket' });

export const UPLOADS_PREFIX = 'uploads/';

const storageKey = ['admin', 'oss'] as const;
const reconcilePath = '/api/v1/admin/files/oss/reconcile';

export const useOssObjectList = adminQuery(({ profile, prefix }: OssLocation) => ({
  key: [...storageKey, 'list', profile, prefix, null],
  path: '/api/v1/admin/files/oss/list',
  params: { profile, prefix },
  read: inField('entries', listOf(readOssEntry)),
  staleTime: 5 * 60_000,
  gcTime: 10 * 60_000,
}));

export const useClearOssCache = adminMutation({
  send: () => api.post('/api/v1/admin/files/oss/cache/clear', {}, longTimeout),
  invalidates: [storageKey],
});

export const useOssReconcileCapabilities = adminQuery(() => ({
  key: [...filesKey, 'reconcile-capabilities'],
  path: `${reconcilePath}/capabilities`,
  read: readReconcileCapabilities,
  staleTime: 60_000,
}));

export const useOssReconcileScan = adminMutation({
  send: async (scope: ReconcileScope) => readReconcileScan(await api.post(reconcilePath, scope, longTimeout)),
});

export const useOssReconcilePlan = adminMutation({
  send: async (scope: ReconcileScope) => readReconcilePlan(await api.post(`${reconcilePath}/plan`, scope, longTimeout)),
});

export const useApplyOssReconcile = adminMutation({
  send: async (repair: ReconcileScope & { actions: string[] }) =>
    readReconcileApplyResult(await api.post(`${reconcilePath}/apply`, repair, longTimeout)),
  invalidates: [filesKey, storageKey],
});
