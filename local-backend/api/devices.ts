import { randomUUID } from 'node:crypto';
import { filled, text } from '../server/read.ts';
import { now, timeText } from '../server/context.ts';
import { connectionsOf, sendFrame, type FrameTable } from '../server/hub.ts';
import { refuse } from '../server/refusal.ts';
import { userRoutes } from '../server/router.ts';
import { sessions } from '../server/sessions.ts';
import { collection } from '../server/store.ts';
import { conversations, memberOf } from '../records/conversations.ts';
import { messages } from '../records/messages.ts';

interface Device {
  id: string;
  userId: string;
  sessionId: string;
  deviceFingerprint: string;
  deviceName: string;
  platform: string;
  appVersion: string;
  lastSeenAt: string;
  createdAt: string;
}

const devices = collection<Device>('devices');

export const deviceRoutes = userRoutes({
  'GET /devices': ({ user, session }) => ({
    devices: devices
      .all()
      .filter(({ userId }) => userId === user.id)
      .map((device) => ({
        ...device,
        isCurrent: device.sessionId === session.id,
        isOnline: connectionsOf(device.sessionId).length > 0,
      })),
  }),

  'DELETE /devices/:id': ({ params, user }) => {
    const device = devices.need(params.id);
    if (device.userId !== user.id) return refuse(404, 'NOT_FOUND', 'No such device.');
    devices.delete(device.id);
    for (const connection of connectionsOf(device.sessionId)) sendFrame(connection, { type: 'DEVICE_REVOKED' });
    sessions.delete(device.sessionId);
  },
});

export const deviceFrames: FrameTable = {
  AUTH: ({ user, connection }) => {
    const { deviceFingerprint = '', deviceName = 'Web', platform = 'web', appVersion = '' } = connection.device;
    const known = devices.find((each) => each.userId === user.id && each.deviceFingerprint === deviceFingerprint);
    const device = devices.put({
      id: known?.id ?? randomUUID(),
      userId: user.id,
      sessionId: connection.sessionId ?? '',
      deviceFingerprint,
      deviceName,
      platform,
      appVersion,
      lastSeenAt: timeText(),
      createdAt: known?.createdAt ?? timeText(),
    });
    sendFrame(connection, { type: 'AUTH_OK', deviceId: device.id });
  },

  PING: ({ user, frame, connection }) => {
    const since = filled(frame['lastSyncAt']) ?? timeText(now());
    const conversationIds = conversations
      .all()
      .filter((conversation) => memberOf(conversation, user.id))
      .filter(({ id }) => (messages.of(id).at(-1)?.createdAt ?? '') > since)
      .map(({ id }) => id);
    sendFrame(connection, { type: 'PONG', hasNewMessages: conversationIds.length > 0, conversationIds });
  },

  ENTER_CONVERSATION: ({ frame, connection }) => {
    connection.conversationId = text(frame['conversationId']);
  },
};
