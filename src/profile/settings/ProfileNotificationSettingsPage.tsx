import { useMutation, useQuery } from '@tanstack/react-query';
import { Activity, AtSign, BellRing, Megaphone, UserPlus, Vibrate, Volume2 } from 'lucide-react';
import { messageOf } from '#core/lib/messageOf.ts';
import { isPushAvailable } from '#core/push/webPush.ts';
import { setNotificationPref, useNotificationPrefs } from '#core/status/notificationPrefs.ts';
import { LogoutButton } from '#shell/layout/LogoutButton.tsx';
import { StackPage } from '#shell/layout/StackPage.tsx';
import { SwitchRow } from '#shell/ui/ListRow.tsx';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { isSubscribedQuery, switchPushMutation } from './pushQueries.ts';
import { SETTINGS_ROW_WRAPPING_SUBTITLE } from './rowStyles.ts';
import { SectionNote } from './SectionNote.tsx';

const sections = [
  {
    heading: '红点提醒',
    rows: [
      { pref: 'redDotFriendRequest', Icon: UserPlus, title: '好友请求', subtitle: '关闭后好友请求不再显示红点' },
      { pref: 'redDotMention', Icon: AtSign, title: '@提及', subtitle: '有人或角色 @ 你时的红点' },
      { pref: 'redDotSystem', Icon: Megaphone, title: '系统通知', subtitle: '活动、公告等系统消息的红点' },
    ],
  },
  {
    heading: '前台提醒',
    rows: [
      { pref: 'soundOnArrive', Icon: Volume2, title: '新通知声音', subtitle: 'App 在前台时，新通知到达播放轻提示音' },
      { pref: 'vibrateOnArrive', Icon: Vibrate, title: '新通知震动', subtitle: '支持震动的设备会轻震一下' },
      { pref: 'pulseAnimation', Icon: Activity, title: '未读呼吸动画', subtitle: '未读红点轻微呼吸，更容易被注意到' },
    ],
  },
] as const;

export function ProfileNotificationSettingsPage() {
  const prefs = useNotificationPrefs();
  return (
    <StackPage
      title="通知设置"
      headerTestId="notif-settings-header"
      backButtonTestId="notif-settings-back"
      headerRight={<LogoutButton testId="notif-settings-header-logout" />}
    >
      {sections.map(({ heading, rows }) => (
        <ListSection key={heading} title={heading}>
          {rows.map(({ pref, Icon, title, subtitle }) => (
            <SwitchRow
              key={pref}
              icon={<Icon />}
              title={title}
              subtitle={subtitle}
              subtitleClassName={SETTINGS_ROW_WRAPPING_SUBTITLE}
              switchTestId={`notif-pref-${pref}`}
              checked={prefs[pref]}
              onCheckedChange={(isOn) => setNotificationPref(pref, isOn)}
            />
          ))}
        </ListSection>
      ))}
      <SystemPushSection isWanted={prefs.systemPushEnabled} />
      <p className="text-muted px-1 text-xs">偏好只保存在当前设备，不会同步到其他设备。</p>
    </StackPage>
  );
}

function SystemPushSection({ isWanted }: { isWanted: boolean }) {
  const isAvailable = isPushAvailable();
  const { data: isSubscribed = false } = useQuery({ ...isSubscribedQuery, enabled: isAvailable });
  const switchPush = useMutation(switchPushMutation);
  const status = isSubscribed ? '已在此浏览器授权；App 在后台也会推送' : '允许后，App 在后台/关闭时可收到系统级通知';
  const change = (isOn: boolean) => {
    setNotificationPref('systemPushEnabled', isOn);
    if (isAvailable) switchPush.mutate(isOn);
  };
  return (
    <ListSection title="系统通知">
      <SwitchRow
        icon={<BellRing />}
        title="允许系统推送"
        subtitle={isAvailable ? status : '当前浏览器或环境不支持 Web Push'}
        subtitleClassName={SETTINGS_ROW_WRAPPING_SUBTITLE}
        switchTestId="notif-pref-systemPushEnabled"
        checked={isWanted && (isSubscribed || !isAvailable)}
        onCheckedChange={change}
      />
      {switchPush.isError && (
        <p role="alert" data-testid="notif-pref-push-error" className="text-2sm text-destructive px-4 py-3.5">
          {messageOf(switchPush.error, '操作失败')}
        </p>
      )}
      {switchPush.isPending && <SectionNote>处理中…</SectionNote>}
    </ListSection>
  );
}
