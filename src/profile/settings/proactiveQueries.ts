import { type QueryClient, queryOptions } from '@tanstack/react-query';
import { getFriends } from '#core/api/friends.ts';
import {
  getPushPreferences,
  listMyChannels,
  patchPerCharacterPreference,
  type PushPreferences,
  updateChannelPolicy,
  updatePushPreferences,
} from '#core/api/settings.ts';
import { proactiveQueryKeys, relationshipQueryKeys } from '#core/query/keys.ts';
import { mutationOptions } from '#core/query/mutations.ts';
import { failureText } from '#shell/notices/failureText.ts';

export const pushPreferencesQuery = queryOptions({
  queryKey: proactiveQueryKeys.pushPreferences(),
  queryFn: getPushPreferences,
});

async function keepPreferences(client: QueryClient, preferences: PushPreferences): Promise<void> {
  // A refetch that began before the change would bring the old values back.
  await client.cancelQueries(pushPreferencesQuery);
  client.setQueryData(pushPreferencesQuery.queryKey, preferences);
}

export const changePreferencesMutation = mutationOptions({
  mutationFn: (changes: PushPreferences) => updatePushPreferences(changes),
  onSuccess: (answer, _changes, _context, { client }) => keepPreferences(client, answer),
  meta: { errorText: failureText },
});

export const restoreCharacterMutation = mutationOptions({
  mutationFn: (characterId: string) => patchPerCharacterPreference(characterId, { enabled: true }),
  onSuccess: (answer, _id, _context, { client }) => keepPreferences(client, answer),
  meta: { errorText: failureText },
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

export const channelPolicyMutation = mutationOptions({
  mutationFn: ({ channelId, allowProactivePush }: { channelId: string; allowProactivePush: boolean }) =>
    updateChannelPolicy(channelId, { allowProactivePush }),
  meta: { invalidates: [proactiveQueryKeys.channels()], awaitsRefetch: true, errorText: failureText },
});
