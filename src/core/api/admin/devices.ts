import { filledText, text, texts } from '#core/lib/read.ts';
import { amount, flag, listOf, shape } from '#core/lib/shape.ts';

export const readAdminDevice = shape({
  id: text,
  userId: text,
  userNickname: text,
  userEmail: text,
  platform: text,
  osVersion: text,
  deviceName: text,
  appVersion: text,
  lastSeenAt: filledText,
  lastHeartbeatAt: filledText,
  isOnline: flag,
  capabilities: texts,
  revokedAt: filledText,
});
export type AdminDevice = ReturnType<typeof readAdminDevice>;

export const readAdminDeviceStats = shape({
  totalDevices: amount,
  totalOnline: amount,
  totalRevoked: amount,
  byPlatform: listOf(shape({ platform: text, total: amount, online: amount })),
});
export type AdminDeviceStats = ReturnType<typeof readAdminDeviceStats>;
