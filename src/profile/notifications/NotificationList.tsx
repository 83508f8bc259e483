import { useMutation, useQueryClient, type UseInfiniteQueryResult } from '@tanstack/react-query';
import { Bell } from 'lucide-react';
import { useCallback, useEffect } from 'react';
import type { Notification } from '#core/api/notifications.ts';
import { notificationCategoryToTab } from '#core/messages/badges.ts';
import { relationshipQueryKeys } from '#core/query/keys.ts';
import { useNotificationPrefs } from '#core/status/notificationPrefs.ts';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';
import { Button } from '#shell/ui/Button.tsx';
import { EmptyState } from '#shell/ui/EmptyState.tsx';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { QueryState } from '#shell/ui/QueryState.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { markOneMutation } from './notificationQueries.ts';
import { NotificationRow } from './NotificationRow.tsx';
import { notificationTargetPath, type NotificationTab } from './notificationView.ts';
import { PullContainer } from './PullContainer.tsx';

interface NotificationListProps {
  query: UseInfiniteQueryResult<Notification[]>;
  tab: NotificationTab;
  showsGroups?: boolean;
}

/** Marks a notice read, without waiting, and opens what it is about. */
function useSelectNotification() {
  const { push } = useStackNavigation();
  const { mutate: markRead } = useMutation(markOneMutation);
  return useCallback(
    (notification: Notification) => {
      const { id, type, category, isRead } = notification;
      trackEvent('notification_clicked', { notificationType: type ?? notificationCategoryToTab(category) });
      if (!isRead) markRead(id);
      const path = notificationTargetPath(notification);
      if (path) push(path);
    },
    [markRead, push],
  );
}

export function NotificationList({ query, tab, showsGroups = false }: NotificationListProps) {
  const client = useQueryClient();
  const { pulseAnimation } = useNotificationPrefs();
  const select = useSelectNotification();
  const { data } = query;
  useEffect(() => {
    if (data) trackEvent('notifications_viewed', { unreadCount: data.filter(({ isRead }) => !isRead).length });
  }, [data]);

  const refresh = () =>
    Promise.all([
      client.invalidateQueries({ queryKey: relationshipQueryKeys.notifications(tab) }),
      client.invalidateQueries({ queryKey: relationshipQueryKeys.badgeSummary() }),
    ]);

  return (
    <PullContainer onRefresh={refresh}>
      <QueryState
        query={query}
        loading={
          <p data-testid="notifications-loading" className="text-muted flex justify-center gap-2 py-20 text-xs">
            <Spinner />
            加载中
          </p>
        }
        isEmpty={(items) => items.length === 0}
        empty={<EmptyState icon={<Bell />} title="暂无通知" testId="notifications-empty" className="py-20" />}
      >
        {(items) => (
          <ListSection testId="notifications-list">
            {items.map((notification) => (
              <NotificationRow
                key={notification.id}
                notification={notification}
                showsGroup={showsGroups}
                pulseAnimation={pulseAnimation}
                onSelect={select}
              />
            ))}
          </ListSection>
        )}
      </QueryState>
      {query.hasNextPage && (
        <Button
          variant="outline"
          size="sm"
          data-testid="notifications-load-more"
          disabled={query.isFetchingNextPage}
          onClick={() => void query.fetchNextPage()}
          className="mx-auto mt-4 flex"
        >
          {query.isFetchingNextPage ? '加载中…' : '加载更多'}
        </Button>
      )}
    </PullContainer>
  );
}
