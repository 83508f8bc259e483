import {
  Bell,
  Bot,
  Cpu,
  Image,
  Inbox,
  Info,
  LogOut,
  MessageSquareText,
  Palette,
  ShieldCheck,
  Sparkles,
  Waypoints,
} from 'lucide-react';
import { useState } from 'react';
import { runtimeConfig } from '#core/platform/runtime.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { LogoutAction } from '#shell/layout/LogoutButton.tsx';
import { StackPage } from '#shell/layout/StackPage.tsx';
import { paths } from '#shell/navigation/paths.ts';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';
import { ListRow } from '#shell/ui/ListRow.tsx';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { FeedbackDialog } from '#social/feedback/FeedbackDialog.tsx';
import { useModelSettingsCopy } from '../models/modelTexts.ts';
import { ClearCacheRow } from './ClearCacheRow.tsx';
import { QuickPreferences } from './QuickPreferences.tsx';
import { SETTINGS_ROW_WRAPPING_SUBTITLE } from './rowStyles.ts';
import { SignedInDevicesSection } from './SignedInDevicesSection.tsx';
import { ToolApprovalSection } from './ToolApprovalSection.tsx';

const wrapping = { subtitleClassName: SETTINGS_ROW_WRAPPING_SUBTITLE };

export function SettingsPage() {
  const { settings } = useI18n();
  const modelTexts = useModelSettingsCopy();
  const navigation = useStackNavigation();
  const [isFeedbackOpen, setIsFeedbackOpen] = useState(false);
  const link = (name: string, path: string) => ({
    testId: `settings-item-${name}`,
    ...wrapping,
    ...navigation.linkTo(path),
  });
  return (
    <StackPage title={settings.title} backButtonTestId="settings-btn-back" contentTestId="settings-page">
      <QuickPreferences />
      <ListSection title={settings.interface_style}>
        <ListRow icon={<Palette />} title={settings.theme_settings} {...link('theme', paths.themeSettings)} />
        <ListRow
          icon={<Image />}
          title={settings.chat_background}
          {...link('chat-background', paths.chatBackgroundSettings)}
        />
      </ListSection>
      <ListSection>
        <ListRow
          icon={<Bell />}
          title={settings.notification_settings}
          subtitle={settings.notification_settings_subtitle}
          {...link('notification-settings', paths.notificationSettings)}
        />
        <ListRow
          icon={<Inbox />}
          title={settings.notification_center}
          subtitle={settings.notification_center_subtitle}
          {...link('notifications', paths.notifications)}
        />
        <ListRow
          icon={<Sparkles />}
          title={settings.ai_proactive_messages}
          subtitle={settings.ai_proactive_messages_subtitle}
          {...link('proactive', paths.proactiveSettings)}
        />
        <ListRow
          icon={<Waypoints />}
          title={settings.external_channels}
          subtitle={settings.external_channels_subtitle}
          {...link('channels', paths.channelSettings)}
        />
      </ListSection>
      <ListSection title={settings.account}>
        <ListRow
          icon={<ShieldCheck />}
          title={settings.account_security}
          subtitle={settings.account_security_subtitle}
          {...link('account-security', paths.accountSecurity)}
        />
        <ListRow
          icon={<Bot />}
          title={settings.ai_friends}
          subtitle={settings.ai_friends_subtitle}
          {...link('friends', paths.friends)}
        />
        <ListRow
          icon={<Cpu />}
          title={modelTexts.pageTitle}
          subtitle={settings.api_config_subtitle}
          {...link('api-config', paths.apiConfig)}
        />
      </ListSection>
      <SignedInDevicesSection />
      <ToolApprovalSection />
      <ListSection title={settings.support_and_about}>
        <ListRow
          testId="settings-item-feedback"
          icon={<MessageSquareText />}
          title={settings.feedback}
          subtitle={settings.feedback_subtitle}
          {...wrapping}
          onClick={() => setIsFeedbackOpen(true)}
        />
        <ListRow icon={<Info />} title={settings.about_vesk} meta={`${settings.version} ${runtimeConfig.appVersion}`} />
      </ListSection>
      <ListSection title={settings.storage}>
        <ClearCacheRow />
      </ListSection>
      <ListSection title={settings.danger_zone}>
        <LogoutAction testId="settings-logout">
          {(ask) => (
            <ListRow
              testId="settings-logout"
              danger
              icon={<LogOut />}
              title={settings.logout}
              subtitle={settings.logout_desc}
              {...wrapping}
              trailing={null}
              onClick={ask}
            />
          )}
        </LogoutAction>
      </ListSection>
      <FeedbackDialog
        isOpen={isFeedbackOpen}
        onClose={() => setIsFeedbackOpen(false)}
        source="settings"
        pagePath={paths.settings}
      />
    </StackPage>
  );
}
