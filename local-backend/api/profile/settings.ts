import { createECDH } from 'node:crypto';
import * as v from 'valibot';
import type { ExternalChannel, PushPreferences } from '#core/api/settings.ts';
import { isOnWechat } from '../../records/wechat.ts';
import { userRoutes } from '../../server/router.ts';
import { nonEmptyText } from '../../server/schemas.ts';
import { collection } from '../../server/store.ts';

const MuteUntil = v.nullable(v.pipe(v.string(), v.isoTimestamp()));
const CharacterOverride = v.partial(v.object({ enabled: v.boolean(), muteUntil: MuteUntil }));
const PreferenceChanges = v.partial(
  v.object({
    globalEnabled: v.boolean(),
    globalMuteUntil: MuteUntil,
    defaultBySystemKind: v.boolean(),
    defaultByPersonalKind: v.boolean(),
    perCharacterOverrides: v.record(v.string(), CharacterOverride),
  }),
);
const Subscription = v.object({ endpoint: nonEmptyText() });

const preferences = collection<PushPreferences & { id: string }>('push-preferences');
const subscriptions = collection<{ id: string; userId: string }>('push-subscriptions');

/** Channels on which characters may not write unasked, by user. */
const silenced = collection<{ id: string }>('silenced-channels');

const preferencesOf = (userId: string): PushPreferences & { id: string } =>
  preferences.get(userId) ?? {
    id: userId,
    globalEnabled: true,
    globalMuteUntil: null,
    defaultBySystemKind: true,
    defaultByPersonalKind: true,
    perCharacterOverrides: {},
  };

const preferencesView = ({ id, ...view }: PushPreferences & { id: string }): PushPreferences => ({
  ...view,
  // An earlier version kept an empty object in these two.
  defaultBySystemKind: view.defaultBySystemKind !== false,
  defaultByPersonalKind: view.defaultByPersonalKind !== false,
});

/** Browsers want a key to subscribe with. Nothing is pushed from here, so nobody needs to know the secret half. */
export const pushKey = createECDH('prime256v1').generateKeys('base64url');

export const settingsRoutes = userRoutes({
  'GET /me/push-preferences': ({ user }): PushPreferences => preferencesView(preferencesOf(user.id)),
  'PATCH /me/push-preferences': ({ user, readBody }): PushPreferences =>
    preferencesView(preferences.put({ ...preferencesOf(user.id), ...readBody(PreferenceChanges) })),
  'PATCH /me/push-preferences/per-character/:id': ({ user, params, readBody }): PushPreferences => {
    const before = preferencesOf(user.id);
    const perCharacterOverrides = { ...before.perCharacterOverrides, [params.id]: readBody(CharacterOverride) };
    return preferencesView(preferences.put({ ...before, perCharacterOverrides }));
  },

  'GET /channels': ({ user }): { channels: ExternalChannel[] } => ({
    channels: [
      { id: 'app', channelType: 'app', isActive: true },
      { id: 'wechat', channelType: 'wechat_personal', isActive: isOnWechat(user.id) },
    ].map((channel) => ({ ...channel, policy: { allowProactivePush: !silenced.get(`${user.id} ${channel.id}`) } })),
  }),
  'PATCH /channels/:id/policy': ({ user, params, readBody }) => {
    const { allowProactivePush } = readBody(v.object({ allowProactivePush: v.boolean() }));
    const id = `${user.id} ${params.id}`;
    if (allowProactivePush) silenced.delete(id);
    else silenced.put({ id });
  },

  'GET /push/public-key': () => ({ publicKey: pushKey }),
  'POST /push/subscribe': ({ user, readBody }) =>
    void subscriptions.put({ id: readBody(Subscription).endpoint, userId: user.id }),
  'POST /push/subscribe-native': ({ user, readBody }) =>
    void subscriptions.put({ id: readBody(v.object({ token: nonEmptyText() })).token, userId: user.id }),
  'POST /push/unsubscribe': ({ user, readBody }) => {
    const { endpoint } = readBody(Subscription);
    if (subscriptions.get(endpoint)?.userId === user.id) subscriptions.delete(endpoint);
  },
});
