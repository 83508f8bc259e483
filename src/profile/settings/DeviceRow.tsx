import { Monitor, Smartphone } from 'lucide-react';
import { useStore } from 'zustand';
import type { UserDevice } from '#core/api/devices.ts';
import { LocaleStore } from '#shell/i18n/localeStore.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { ListRow } from '#shell/ui/ListRow.tsx';
import { SettingsActionButton } from '#shell/ui/SettingsActionButton.tsx';
import { SETTINGS_ROW_WRAPPING_SUBTITLE } from './rowStyles.ts';
import { formatDayAndTime } from './times.ts';

const platforms = ['web', 'ios', 'android', 'macos', 'windows', 'sandbox'] as const;

interface DeviceRowProps {
  device: UserDevice;
  isCurrent?: boolean;
  /** Tells in full when it was first and last seen. */
  showsHistory?: boolean;
  isBusy: boolean;
  onRevoke: () => void;
  testIdPrefix: string;
}

export function DeviceRow({ device, isCurrent, showsHistory, isBusy, onRevoke, testIdPrefix }: DeviceRowProps) {
  const { settings } = useI18n();
  const locale = useStore(LocaleStore, (state) => state.locale);
  const knownPlatform = platforms.find((each) => each === device.platform);
  const platform = knownPlatform ? settings[`device_platform_${knownPlatform}`] : device.platform;
  const Icon = knownPlatform === 'ios' || knownPlatform === 'android' ? Smartphone : Monitor;
  const format = (time?: string) => formatDayAndTime(time ?? '', locale, { withYear: showsHistory });
  const lastSeen = showsHistory
    ? `${settings.devices_seen_last}: ${format(device.lastSeenAt)}`
    : format(device.lastSeenAt);
  return (
    <ListRow
      testId={`${testIdPrefix}-${device.id}`}
      // On a phone the full dates need the icon's room.
      icon={!showsHistory && <Icon />}
      titleClassName="flex flex-wrap items-center gap-x-2 gap-y-0.5"
      title={
        <>
          <span className="truncate">{device.deviceName || platform}</span>
          <span className={`tag tag-soft tag-sm ${device.isOnline ? 'tag-success' : 'tag-neutral'}`}>
            {device.isOnline ? settings.device_online : settings.device_offline}
          </span>
          {isCurrent && <span className="tag tag-soft tag-sm tag-info">{settings.device_current}</span>}
        </>
      }
      subtitleClassName={SETTINGS_ROW_WRAPPING_SUBTITLE}
      subtitle={
        <>
          {[platform, device.appVersion && `v${device.appVersion}`].map((fact) => fact && `${fact} · `)}
          {/* Moves to the next line as a whole. */}
          <span className="inline-block">{lastSeen}</span>
          {showsHistory && (
            <span className="block">
              {settings.devices_seen_first}: {format(device.firstSeenAt)}
            </span>
          )}
        </>
      }
      trailing={
        <SettingsActionButton
          testId={`${testIdPrefix}-revoke-${device.id}`}
          disabled={isCurrent || isBusy}
          onClick={onRevoke}
        >
          {settings.device_revoke}
        </SettingsActionButton>
      }
    />
  );
}
