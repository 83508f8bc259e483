import { adminMutation } from '#admin/frame/data/adminMutation.ts';
import { ADMIN_POLL_INTERVAL_MS, adminQuery } from '#admin/frame/data/adminQuery.ts';
import { revokeAccess } from '#admin/frame/data/deleteRecord.ts';
import { readPagedList } from '#admin/frame/data/readPagedList.ts';
import { type AdminDevice, readAdminDevice, readAdminDeviceStats } from '#core/api/admin/devices.ts';
import { apiPath } from '#core/lib/path.ts';
import { fetchLatest } from '#core/query/fetchLatest.ts';

export const DEVICES_PAGE_SIZE = 100;

export const useAdminDevices = adminQuery(
  (filters: { page: number; pageSize: number; platform?: string; online?: boolean; userId?: string }) => ({
    key: ['admin', 'devices', filters],
    path: '/api/v1/admin/devices',
    params: filters,
    read: readPagedList(readAdminDevice),
    keepsPrevious: true,
  }),
);

export const useAdminDeviceStats = adminQuery(() => ({
  key: ['admin', 'devices', 'stats'],
  path: '/api/v1/admin/devices/stats',
  read: readAdminDeviceStats,
  staleTime: 0,
  refetchInterval: ADMIN_POLL_INTERVAL_MS,
}));

export const useRevokeAdminDevice = adminMutation({
  send: ({ id, userId }: AdminDevice) =>
    revokeAccess(apiPath`/api/v1/admin/devices/${id}`, async () => {
      const { data } = await fetchLatest(useAdminDevices.options({ page: 1, pageSize: DEVICES_PAGE_SIZE, userId }));
      return data.some((device) => device.id === id && !device.revokedAt);
    }),
  invalidates: [['admin', 'devices']],
});
