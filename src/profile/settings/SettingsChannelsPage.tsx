import { useMutation, useQuery } from '@tanstack/react-query';
import type { ExternalChannel } from '#core/api/settings.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { StackPage } from '#shell/layout/StackPage.tsx';
import { paths } from '#shell/navigation/paths.ts';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';
import { SwitchRow } from '#shell/ui/ListRow.tsx';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { QueryState } from '#shell/ui/QueryState.tsx';
import { channelPolicyMutation, channelsQuery } from './proactiveQueries.ts';
import { SectionNote } from './SectionNote.tsx';
import { formatDayAndTime } from './times.ts';

const channelNames = new Map([
  ['app', 'App 内消息'],
  ['wechat_personal', '微信个人号'],
  ['wechat_group', '微信群'],
]);

export function SettingsChannelsPage() {
  const { proactive } = useI18n();
  const navigation = useStackNavigation();
  const query = useQuery(channelsQuery);
  const { mutate: changePolicy } = useMutation(channelPolicyMutation);
  return (
    <StackPage
      title={proactive.channel_section}
      headerTestId="settings-channels-header-title"
      backButtonTestId="settings-channels-btn-back"
      showDesktopHeader
      onBack={() => navigation.back({ fallbackPath: paths.settings })}
    >
      <QueryState query={query} errorTitle="加载失败，请返回重试">
        {(channels) => (
          <ListSection title={proactive.channel_section}>
            {channels.length === 0 && <SectionNote>暂无已绑定的外部渠道</SectionNote>}
            {channels.map((channel) => (
              <ChannelRow
                key={channel.id}
                channel={channel}
                onPolicyChange={(channelId, allowProactivePush) => changePolicy({ channelId, allowProactivePush })}
              />
            ))}
          </ListSection>
        )}
      </QueryState>
    </StackPage>
  );
}

interface ChannelRowProps {
  channel: ExternalChannel;
  onPolicyChange: (channelId: string, allowProactivePush: boolean) => void;
}

function ChannelRow({ channel, onPolicyChange }: ChannelRowProps) {
  const { id, channelType, isActive, lastActiveAt, policy } = channel;
  const state = isActive ? '已连接' : '未连接';
  return (
    <SwitchRow
      testId={`channel-row-${id}`}
      switchTestId={`channel-allow-proactive-toggle-${id}`}
      title={channelNames.get(channelType) ?? channelType}
      subtitle={lastActiveAt ? `${state} · 上次活跃: ${formatDayAndTime(lastActiveAt, 'zh-CN')}` : state}
      checked={policy?.allowProactivePush === true}
      onCheckedChange={(isAllowed) => onPolicyChange(id, isAllowed)}
    />
  );
}
