import { ADMIN_POLL_INTERVAL_MS, adminQuery } from '#admin/frame/data/adminQuery.ts';
import { readQueueStatus, readSystemHealth } from '#core/api/admin/system.ts';

const QUEUE_POLL_INTERVAL_MS = 15_000;

export const useAdminSystemHealth = adminQuery(() => ({
  key: ['admin', 'system', 'health'],
  path: '/api/v1/admin/system/health',
  read: readSystemHealth,
  refetchInterval: ADMIN_POLL_INTERVAL_MS,
  staleTime: 0,
}));

export const useAdminSystemQueues = adminQuery(() => ({
  key: ['admin', 'system', 'queues'],
  path: '/api/v1/admin/system/queues',
  read: readQueueStatus,
  refetchInterval: QUEUE_POLL_INTERVAL_MS,
  staleTime: 0,
}));
