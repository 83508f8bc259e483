import { queryOptions, useQuery } from '@tanstack/react-query';
import { useCallback } from 'react';
import { getBadgeSummary } from '#core/api/notifications.ts';
import {
  applyRedDotPreferences,
  badgeForScope,
  type BadgeScope,
  type BadgeSummary,
  NO_BADGE,
  type ScopeBadge,
  unreadElsewhere,
} from '#core/messages/badges.ts';
import { relationshipQueryKeys } from '#core/query/keys.ts';
import { useNotificationPrefs } from '#core/status/notificationPrefs.ts';

export const badgeSummaryQuery = queryOptions({
  queryKey: relationshipQueryKeys.badgeSummary(),
  queryFn: getBadgeSummary,
  staleTime: 30_000,
});

/** A part of the summary as this device wants it marked; renders again only when that part changes. */
function useBadges<T>(pick: (summary: BadgeSummary) => T) {
  const { redDotFriendRequest, redDotMention, redDotSystem } = useNotificationPrefs();
  const select = useCallback(
    (summary: BadgeSummary) =>
      pick(applyRedDotPreferences(summary, { redDotFriendRequest, redDotMention, redDotSystem })),
    [pick, redDotFriendRequest, redDotMention, redDotSystem],
  );
  return useQuery({ ...badgeSummaryQuery, select });
}

const everything = (summary: BadgeSummary) => summary;

export const useBadgeSummary = () => useBadges(everything);

export const useScopeBadge = (scope: BadgeScope): ScopeBadge =>
  useBadges(useCallback((summary) => badgeForScope(summary, scope), [scope])).data ?? NO_BADGE;

export const useUnreadElsewhere = (conversationId?: string | null): number =>
  useBadges(useCallback((summary) => unreadElsewhere(summary, conversationId), [conversationId])).data ?? 0;
