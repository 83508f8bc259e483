import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { fieldsOf, filledText, type Loose, readList, type Reader, readRequired, text } from '#core/lib/read.ts';

export interface PushPreferences {
  globalEnabled?: boolean;
  globalMuteUntil?: string | null;
  defaultBySystemKind?: boolean;
  defaultByPersonalKind?: boolean;
  perCharacterOverrides?: Record<string, { enabled?: boolean; muteUntil?: string | null }>;
}

/** A way outside the application on which characters may write. */
export interface ExternalChannel {
  id: string;
  channelType: string;
  isActive?: boolean;
  lastActiveAt?: string | null;
  policy?: { allowProactivePush?: boolean };
}

const readOverride = ({ enabled, muteUntil }: Loose) => ({
  enabled: enabled === true,
  muteUntil: filledText(muteUntil),
});

const readPreferences: Reader<PushPreferences> = (raw) => ({
  globalEnabled: raw.globalEnabled === true,
  globalMuteUntil: filledText(raw.globalMuteUntil),
  defaultBySystemKind: raw.defaultBySystemKind === true,
  defaultByPersonalKind: raw.defaultByPersonalKind === true,
  perCharacterOverrides: Object.fromEntries(
    Object.entries(fieldsOf(raw.perCharacterOverrides)).map(([id, override]) => [id, readOverride(fieldsOf(override))]),
  ),
});

export const getPushPreferences = async () => readRequired(await api.get('/me/push-preferences'), readPreferences);
export const updatePushPreferences = async (changes: PushPreferences) =>
  readRequired(await api.patch('/me/push-preferences', changes), readPreferences);
export const patchPerCharacterPreference = async (
  characterId: string,
  changes: { enabled: boolean; muteUntil?: string | null },
) =>
  readRequired(await api.patch(apiPath`/me/push-preferences/per-character/${characterId}`, changes), readPreferences);

const readChannel: Reader<ExternalChannel> = (raw) => {
  const id = filledText(raw.id);
  if (!id) return undefined;
  return {
    id,
    channelType: text(raw.channelType),
    isActive: raw.isActive === true,
    lastActiveAt: filledText(raw.lastActiveAt),
    policy: { allowProactivePush: fieldsOf(raw.policy).allowProactivePush === true },
  };
};

export const listMyChannels = async () => ({
  channels: readList(fieldsOf(await api.get('/channels')).channels, readChannel),
});
export const updateChannelPolicy = (channelId: string, policy: { allowProactivePush: boolean }) =>
  api.patch<void>(apiPath`/channels/${channelId}/policy`, policy);
