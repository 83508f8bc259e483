import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { fieldsOf, filledText, type Loose, readList, type Reader, text } from '#core/lib/read.ts';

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

export const getPushPreferences = () => api.get<PushPreferences>('/me/push-preferences');
export const updatePushPreferences = (changes: PushPreferences) =>
  api.patch<PushPreferences>('/me/push-preferences', changes);
export const patchPerCharacterPreference = (
  characterId: string,
  changes: { enabled: boolean; muteUntil?: string | null },
) => api.patch<PushPreferences>(apiPath`/me/push-preferences/per-character/${characterId}`, changes);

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
  channels: readList((await api.get<Loose>('/channels')).channels, readChannel),
});
export const updateChannelPolicy = (channelId: string, policy: { allowProactivePush: boolean }) =>
  api.patch<void>(apiPath`/channels/${channelId}/policy`, policy);
