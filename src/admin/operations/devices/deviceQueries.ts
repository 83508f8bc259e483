import { adminMutation } from '#admin/frame/data/adminMutation.ts';
import { ADMIN_POLL_INTERVAL_MS, adminQuery } from '#admin/frame/data/adminQuery.ts';
import { deleteRecord } from '#admin/frame/data/deleteRecord.ts';
import { readPagedList } from '#admin/frame/data/readPagedList.ts';
import { readAdminDevice, readAdminDeviceStats } from '#core/api/admin/devices.ts';
import { apiPath } from '#core/lib/path.ts';

export const useAdminDevices = adminQuery(
  (filters: { page: number; pageSize: number; platform?: string; online?: boolean }) => ({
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
  send: (id: string) => deleteRecord(apiPath`/api/v1/admin/devices/${id}`),
  invalidates: [['admin', 'devices']],
});
