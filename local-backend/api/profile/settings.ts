import { createECDH } from 'node:crypto';
import type { ExternalChannel, PushPreferences } from '#core/api/settings.ts';
import { isOnWechat } from '../../records/wechat.ts';
import { text } from '../../server/read.ts';
import { userRoutes } from '../../server/router.ts';
import { randomToken } from '../../server/secrets.ts';
import { collection } from '../../server/store.ts';

const preferences = collection<PushPreferences & { id: string }>('push-preferences');
const subscriptions = collection<{ id: string; userId: string }>('push-subscriptions');

/** Channels on which characters may not write unasked, by user. */
const silenced = collection<{ id: string }>('silenced-channels');

const preferencesOf = (userId: string): PushPreferences & { id: string } =>
  preferences.get(userId) ?? {
    id: userId,
    globalEnabled: true,
    globalMuteUntil: null,
    defaultBySystemKind: {},
    defaultByPersonalKind: {},
    perCharacterOverrides: {},
  };

const preferencesView = ({ id, ...view }: PushPreferences & { id: string }): PushPreferences => view;

/** Browsers want a key to subscribe with. Nothing is pushed from here, so nobody needs to know the secret half. */
export const pushKey = createECDH('prime256v1').generateKeys('base64url');

export const settingsRoutes = userRoutes({
  'GET /me/push-preferences': ({ user }) => preferencesView(preferencesOf(user.id)),
  'PATCH /me/push-preferences': ({ user, body }) =>
    preferencesView(preferences.put({ ...preferencesOf(user.id), ...(body as PushPreferences), id: user.id })),
  'PATCH /me/push-preferences/per-character/:id': ({ user, params, body }) => {
    const before = preferencesOf(user.id);
    const perCharacterOverrides = { ...before.perCharacterOverrides, [params.id]: body };
    return preferencesView(preferences.put({ ...before, perCharacterOverrides }));
  },

  'GET /channels': ({ user }): { channels: ExternalChannel[] } => ({
    channels: [
      { id: 'app', channelType: 'app', isActive: true },
      { id: 'wechat', channelType: 'wechat_personal', isActive: isOnWechat(user.id) },
    ].map((channel) => ({ ...channel, policy: { allowProactivePush: !silenced.get(`${user.id} ${channel.id}`) } })),
  }),
  'PATCH /channels/:id/policy': ({ user, params, body }) => {
    const id = `${user.id} ${params.id}`;
    if (body['allowProactivePush'] === true) silenced.delete(id);
    else silenced.put({ id });
  },

  'GET /push/public-key': () => ({ publicKey: pushKey }),
  'POST /push/subscribe': ({ user, body }) =>
    void subscriptions.put({ id: text(body['endpoint'], randomToken()), userId: user.id }),
  'POST /push/subscribe-native': ({ user, body }) =>
    void subscriptions.put({ id: text(body['token'], randomToken()), userId: user.id }),
  'POST /push/unsubscribe': ({ body }) => subscriptions.delete(text(body['endpoint'])),

  'GET /api-config': () => ({ configs: [] }),
  'GET /api-config/model-packages': () => ({ packages: [] }),
});
