import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';

export interface ApiConfig {
  id: string;
  configType: string;
}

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

export const getUserApiConfigs = <T extends ApiConfig>() => api.get<{ configs: T[] }>('/api-config');

export const splitApiConfigsByType = <T extends ApiConfig>(configs: readonly T[]): { llm: T[]; search: T[] } => ({
  llm: configs.filter((config) => config.configType === 'llm'),
  search: configs.filter((config) => config.configType === 'search'),
});

export const getPushPreferences = () => api.get<PushPreferences>('/me/push-preferences');
export const updatePushPreferences = (changes: PushPreferences) =>
  api.patch<PushPreferences>('/me/push-preferences', changes);
export const patchPerCharacterPreference = (
  characterId: string,
  changes: { enabled: boolean; muteUntil?: string | null },
) => api.patch<PushPreferences>(apiPath`/me/push-preferences/per-character/${characterId}`, changes);

export const listMyChannels = () => api.get<{ channels: ExternalChannel[] }>('/channels');
export const updateChannelPolicy = (channelId: string, policy: { allowProactivePush: boolean }) =>
  api.patch<void>(apiPath`/channels/${channelId}/policy`, policy);
