import { timeText } from '../server/context.ts';
import { connectionsOf, endSession } from '../server/hub.ts';
import { collection } from '../server/store.ts';

export interface Device {
  id: string;
  userId: string;
  /** The sign-in that it last connected with. */
  sessionId: string;
  deviceFingerprint: string;
  platform: string;
  deviceName: string;
  osVersion?: string;
  appVersion: string;
  firstSeenAt: string;
  lastSeenAt: string;
  lastHeartbeatAt?: string;
  /** The tools that it has announced. */
  capabilities?: string[];
  /** Until somebody signs in on it again. */
  revokedAt?: string;
}

export const devices = collection<Device>('devices', ({ userId }) => userId, { isEssential: true });

export const isConnected = (device: Device): boolean => !device.revokedAt && connectionsOf(device.sessionId).length > 0;

export function revokeDevice({ id, sessionId }: Device): void {
  devices.patch(id, { revokedAt: timeText() });
  endSession(sessionId);
}
