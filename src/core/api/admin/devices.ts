import { nonEmptyText, text, texts } from '#core/lib/read.ts';
import { numberOrZero, flag, listOf, shape } from '#core/lib/shape.ts';

export const readAdminDevice = shape({
  id: text,
  userId: text,
  userNickname: text,
  userEmail: text,
  platform: text,
  osVersion: text,
  deviceName: text,
  appVersion: text,
  lastSeenAt: nonEmptyText,
  lastHeartbeatAt: nonEmptyText,
  isOnline: flag,
  capabilities: texts,
  revokedAt: nonEmptyText,
});
export type AdminDevice = ReturnType<typeof readAdminDevice>;

export const readAdminDeviceStats = shape({
  totalDevices: numberOrZero,
  totalOnline: numberOrZero,
  totalRevoked: numberOrZero,
  byPlatform: listOf(shape({ platform: text, total: numberOrZero, online: numberOrZero })),
});
export type AdminDeviceStats = ReturnType<typeof readAdminDeviceStats>;
