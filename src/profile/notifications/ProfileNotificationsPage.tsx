import { useInfiniteQuery, useMutation } from '@tanstack/react-query';
import { CheckCheck, Trash2 } from 'lucide-react';
import { useState, type ComponentProps } from 'react';
import { useSearchParams } from 'react-router';
import { countNotifications } from '#core/messages/badges.ts';
import { LogoutButton } from '#shell/layout/LogoutButton.tsx';
import { StackPage } from '#shell/layout/StackPage.tsx';
import { paths } from '#shell/navigation/paths.ts';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';
import { useBadgeSummary } from '#shell/ui/badges.ts';
import { Button } from '#shell/ui/Button.tsx';
import { UnderlineTabBar } from '#shell/ui/UnderlineTabBar.tsx';
import { NotificationList } from './NotificationList.tsx';
import { clearAllMutation, markAllMutation, notificationListQuery } from './notificationQueries.ts';
import { NOTIFICATION_TABS, type NotificationTab } from './notificationView.ts';
import { useAutoMarkAll } from './useAutoMarkAll.ts';

export function ProfileNotificationsPage() {
  const [search] = useSearchParams();
  return search.get('scope') === 'group' ? <GroupNotices /> : <AllNotifications />;
}

function Frame(props: ComponentProps<typeof StackPage>) {
  const navigation = useStackNavigation();
  return (
    <StackPage
      headerTestId="notifications-header"
      backButtonTestId="notifications-back"
      onBack={() => navigation.back({ fallbackPath: paths.contacts })}
      showDesktopHeader
      contentClassName="py-4"
      {...props}
    />
  );
}

function AllNotifications() {
  const [tab, setTab] = useState<NotificationTab>('all');
  const query = useInfiniteQuery(notificationListQuery(tab, undefined));
  const markAll = useMutation(markAllMutation);
  const counts = useBadgeSummary().data?.notifications.byCategory;
  const hasAnyUnread = query.data?.some(({ isRead }) => !isRead);
  const tabs = NOTIFICATION_TABS.map(({ key, label }) => ({ id: key, label, badge: countNotifications(counts, key) }));

  return (
    <Frame
      title="通知"
      headerRight={
        <div className="-mr-2 flex items-center">
          {hasAnyUnread && (
            <Button
              variant="ghost"
              size="sm"
              data-testid="notifications-mark-all"
              disabled={markAll.isPending}
              onClick={() => markAll.mutate(undefined)}
              className="gap-1 px-2"
            >
              <CheckCheck size={16} />
              全部已读
            </Button>
          )}
          <LogoutButton testId="notifications-header-logout" />
        </div>
      }
      headerBottom={
        <UnderlineTabBar
          tabs={tabs}
          activeTab={tab}
          onSelect={setTab}
          dataTestId="notifications-tabs"
          tabTestIdPrefix="notifications-tab"
          className="-mt-3 -mb-2 scrollbar-none overflow-x-auto border-b-0 max-md:*:justify-between max-md:*:gap-2 md:-mb-3 max-md:**:[[role=tab]]:gap-1 max-md:**:[[role=tab]]:text-sm"
        />
      }
    >
      <NotificationList query={query} tab={tab} />
    </Frame>
  );
}

function GroupNotices() {
  const query = useInfiniteQuery(notificationListQuery('group_notice', 'group'));
  const clearAll = useMutation(clearAllMutation);
  useAutoMarkAll(query.data, query.dataUpdatedAt);
  return (
    <Frame
      title="群通知"
      headerRight={
        <Button
          variant="ghost"
          size="sm"
          data-testid="notifications-clear-all"
          disabled={!query.data || clearAll.isPending}
          onClick={() => clearAll.mutate('group')}
          className="-mr-2 gap-1 px-2"
        >
          <Trash2 size={16} />
          清空
        </Button>
      }
    >
      <NotificationList query={query} tab="group_notice" showsGroups />
    </Frame>
  );
}
