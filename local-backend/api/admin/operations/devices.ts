import * as v from 'valibot';
import type { AdminDevice, AdminDeviceStats } from '#core/api/admin/devices.ts';
import type { AdminPagedList } from '#core/api/admin/lists.ts';
import { type Device, devices, isConnected, revokeDevice } from '../../../records/devices.ts';
import { say } from '../../../server/context.ts';
import { groupBy, matchesFilter } from '../../../server/lists.ts';
import { numberedPage, pageParams } from '../../../server/paging.ts';
import { refuse } from '../../../server/refusal.ts';
import { staffRoutes } from '../../../server/router.ts';
import { queryFlag } from '../../../server/schemas.ts';
import { users } from '../../../server/users.ts';
import { accountToActOn } from '../people/accountRules.ts';

const Filters = v.object({
  ...pageParams,
  platform: v.optional(v.string()),
  online: v.optional(queryFlag),
  userId: v.optional(v.string()),
});

function deviceView(device: Device): AdminDevice {
  const user = users.get(device.userId);
  return {
    id: device.id,
    userId: device.userId,
    userNickname: say(user?.nickname ?? ''),
    userEmail: user?.email ?? '',
    platform: device.platform,
    osVersion: device.osVersion ?? '',
    deviceName: device.deviceName,
    appVersion: device.appVersion,
    lastSeenAt: device.lastSeenAt,
    lastHeartbeatAt: device.lastHeartbeatAt ?? null,
    isOnline: isConnected(device),
    capabilities: device.capabilities ?? [],
    revokedAt: device.revokedAt ?? null,
  };
}

export const deviceAdminRoutes = staffRoutes({
  'GET /v1/admin/devices': ({ readQuery }): AdminPagedList<AdminDevice> => {
    const { platform, online, userId, ...page } = readQuery(Filters);
    const found = devices
      .all()
      .filter(
        (device) =>
          matchesFilter(platform, device.platform) &&
          matchesFilter(userId, device.userId) &&
          matchesFilter(online, isConnected(device)),
      )
      .toSorted((a, b) => b.lastSeenAt.localeCompare(a.lastSeenAt));
    return numberedPage(found.map(deviceView), page);
  },

  'GET /v1/admin/devices/stats': (): AdminDeviceStats => {
    const all = devices.all();
    return {
      totalDevices: all.length,
      totalOnline: all.filter(isConnected).length,
      totalRevoked: all.filter(({ revokedAt }) => revokedAt).length,
      byPlatform: [...groupBy(all, ({ platform }) => platform)].map(([platform, lot]) => ({
        platform,
        total: lot.length,
        online: lot.filter(isConnected).length,
      })),
    };
  },

  'DELETE /v1/admin/devices/:id': ({ user, session, params }) => {
    const device = devices.need(params.id);
    if (device.userId !== user.id) accountToActOn(user, device.userId);
    else if (device.sessionId === session.id) refuse(403, 'FORBIDDEN', '不能吊销正在使用的设备');
    revokeDevice(device);
  },
});
