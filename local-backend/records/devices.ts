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
}

export const devices = collection<Device>('devices');
