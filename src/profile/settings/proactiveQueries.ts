import { queryOptions } from '@tanstack/react-query';
import { getFriends } from '#core/api/friends.ts';
import {
  type ExternalChannel,
  getPushPreferences,
  listMyChannels,
  patchPerCharacterPreference,
  type PushPreferences,
  updateChannelPolicy,
  updatePushPreferences,
} from '#core/api/settings.ts';
import { proactiveQueryKeys, relationshipQueryKeys } from '#core/query/keys.ts';
import { optimisticMutation } from '#core/query/optimistic.ts';
import { failureText } from '#shell/notices/failureText.ts';

export const pushPreferencesQuery = queryOptions({
  queryKey: proactiveQueryKeys.pushPreferences(),
  queryFn: getPushPreferences,
});

export const changePreferencesMutation = optimisticMutation({
  queryKey: proactiveQueryKeys.pushPreferences(),
  patch: (preferences: PushPreferences, changes: PushPreferences) => ({ ...preferences, ...changes }),
  mutationFn: updatePushPreferences,
  errorText: failureText,
});

export const restoreCharacterMutation = optimisticMutation({
  queryKey: proactiveQueryKeys.pushPreferences(),
  patch: ({ perCharacterOverrides, ...preferences }: PushPreferences, characterId: string) => ({
    ...preferences,
    perCharacterOverrides: { ...perCharacterOverrides, [characterId]: { enabled: true } },
  }),
  mutationFn: (characterId) => patchPerCharacterPreference(characterId, { enabled: true }),
  errorText: failureText,
});

export const friendsQuery = queryOptions({
  queryKey: relationshipQueryKeys.friends(),
  queryFn: getFriends,
  staleTime: 30_000,
});

export const channelsQuery = queryOptions({
  queryKey: proactiveQueryKeys.channels(),
  queryFn: listMyChannels,
  select: (answer) => answer.channels,
});

interface ChannelPolicyChange {
  channelId: string;
  allowProactivePush: boolean;
}

export const channelPolicyMutation = optimisticMutation({
  queryKey: proactiveQueryKeys.channels(),
  patch: ({ channels }: { channels: ExternalChannel[] }, { channelId, allowProactivePush }: ChannelPolicyChange) => ({
    channels: channels.map((channel) =>
      channel.id === channelId ? { ...channel, policy: { ...channel.policy, allowProactivePush } } : channel,
    ),
  }),
  mutationFn: ({ channelId, allowProactivePush }) => updateChannelPolicy(channelId, { allowProactivePush }),
  errorText: failureText,
});
