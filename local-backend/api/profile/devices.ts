import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import type { UserDevice } from '#core/api/devices.ts';
import { conversations, lastVisibleMessage } from '../../records/conversations.ts';
import { devices } from '../../records/devices.ts';
import { beginVisit, extendVisit } from '../../records/visits.ts';
import { timeText } from '../../server/context.ts';
import { ownRecord } from '../../server/crud.ts';
import { connectionsOf, sendFrame, type FrameTable } from '../../server/hub.ts';
import { userRoutes } from '../../server/router.ts';
import { sessions } from '../../server/sessions.ts';

export const deviceRoutes = userRoutes({
  'GET /devices': ({ user }): { devices: UserDevice[] } => ({
    devices: devices
      .all()
      .filter(({ userId }) => userId === user.id)
      .map(({ userId, sessionId, deviceFingerprint, ...device }) => ({
        ...device,
        isOnline: connectionsOf(sessionId).length > 0,
      })),
  }),

  'DELETE /devices/:id': ({ params, user }) => {
    const device = ownRecord(devices, user, params.id);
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
      firstSeenAt: known?.firstSeenAt ?? timeText(),
      lastSeenAt: timeText(),
    });
    beginVisit(connection, device);
    sendFrame(connection, { type: 'AUTH_OK', deviceId: device.id });
  },

  PING: ({ user, readFrame, connection }) => {
    const { lastSyncAt: since = timeText() } = readFrame(v.object({ lastSyncAt: v.optional(v.string()) }));
    extendVisit(connection);
    const conversationIds = conversations
      .all()
      .filter((conversation) => (lastVisibleMessage(conversation, user.id)?.createdAt ?? '') > since)
      .map(({ id }) => id);
    sendFrame(connection, { type: 'PONG', hasNewMessages: conversationIds.length > 0, conversationIds });
  },
};
