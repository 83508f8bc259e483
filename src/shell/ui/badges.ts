import { queryOptions, useQuery } from '@tanstack/react-query';
import { useCallback } from 'react';
import { getBadgeSummary } from '#core/api/notifications.ts';
import {
  applyRedDotPreferences,
  badgeForScope,
  type BadgeScope,
  type BadgeSummary,
  type ScopeBadge,
  unreadElsewhere,
} from '#core/messages/badges.ts';
import { relationshipQueryKeys } from '#core/query/keys.ts';
import { useNotificationPrefs } from '#core/status/notificationPrefs.ts';

const badgeSummaryQuery = queryOptions({
  queryKey: relationshipQueryKeys.badgeSummary(),
  queryFn: getBadgeSummary,
  staleTime: 30_000,
});

/** What is unread, as far as this device wants it marked. */
export function useBadgeSummary() {
  const prefs = useNotificationPrefs();
  const select = useCallback((summary: BadgeSummary) => applyRedDotPreferences(summary, prefs), [prefs]);
  return useQuery({ ...badgeSummaryQuery, select });
}

export const useScopeBadge = (scope: BadgeScope): ScopeBadge => badgeForScope(useBadgeSummary().data, scope);

export const useUnreadElsewhere = (conversationId?: string | null): number =>
  unreadElsewhere(useBadgeSummary().data, conversationId);
