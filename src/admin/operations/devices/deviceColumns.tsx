import { Ban, Laptop, Monitor, Smartphone, Tablet, Wifi, WifiOff } from 'lucide-react';
import { AdminEntityLink } from '#admin/frame/entities/AdminEntityLink.tsx';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { TwoLines } from '#admin/frame/widgets/cells.tsx';
import type { AdminColumn } from '#admin/frame/widgets/useAdminTable.ts';
import type { AdminDevice } from '#core/api/admin/devices.ts';
import { serviceNow } from '#core/status/serviceClock.ts';
import { type Dictionary, useI18n } from '#shell/i18n/useI18n.ts';

type AdminTexts = Dictionary['admin'];

const SHOWN_CAPABILITIES = 4;

const platformIcons = new Map([
  ['ios', Smartphone],
  ['android', Tablet],
  ['macos', Laptop],
  ['windows', Monitor],
]);

function formatDeviceTimeAgo(time: string | null): string {
  const seconds = Math.max(0, Math.floor((serviceNow() - Date.parse(time ?? '')) / 1000));
  if (Number.isNaN(seconds)) return '—';
  if (seconds < 60) return `${seconds}s ago`;
  if (seconds < 3600) return `${Math.floor(seconds / 60)}m ago`;
  return seconds < 86_400 ? `${Math.floor(seconds / 3600)}h ago` : `${Math.floor(seconds / 86_400)}d ago`;
}

function DeviceStatusBadge({ revokedAt, isOnline }: AdminDevice) {
  const { admin } = useI18n();
  if (revokedAt)
    return (
      <AdminBadge variant="destructive">
        <Ban />
        {admin.admin_devices_revoked_badge}
      </AdminBadge>
    );
  if (isOnline)
    return (
      <AdminBadge variant="success">
        <Wifi />
        {admin.admin_devices_online_badge}
      </AdminBadge>
    );
  return (
    <AdminBadge>
      <WifiOff />
      {admin.admin_devices_offline_badge}
    </AdminBadge>
  );
}

function DeviceCapabilityList({ capabilities }: AdminDevice) {
  const { admin } = useI18n();
  if (!capabilities.length) return <span className="text-muted">{admin.admin_devices_no_capabilities}</span>;
  return (
    <div className="text-2xs text-muted flex flex-wrap items-center gap-1">
      {capabilities.slice(0, SHOWN_CAPABILITIES).map((name) => (
        <AdminBadge key={name} className="font-mono">
          {name}
        </AdminBadge>
      ))}
      {capabilities.length > SHOWN_CAPABILITIES && `+${capabilities.length - SHOWN_CAPABILITIES}`}
    </div>
  );
}

export const deviceColumns = (
  admin: AdminTexts,
  onRevoke: (device: AdminDevice) => void,
): AdminColumn<AdminDevice>[] => [
  {
    id: 'user',
    header: admin.admin_devices_col_user,
    cell: ({ id, userId, userNickname, userEmail }) => (
      <div data-testid={`admin-devices-row-${id}`}>
        <TwoLines
          first={
            <AdminEntityLink
              entity={{ kind: 'user', id: userId }}
              surface="drawer"
              label={userNickname || userEmail}
              data-testid={`admin-devices-user-link-${userId}`}
            />
          }
          second={<span className="font-mono">{userEmail}</span>}
        />
      </div>
    ),
  },
  {
    id: 'platform',
    header: admin.admin_devices_col_platform,
    cell({ platform, osVersion }) {
      const Icon = platformIcons.get(platform) ?? Wifi;
      return (
        <div className="flex items-center gap-2">
          <Icon className="text-muted size-4" />
          <div>
            <TwoLines first={admin.admin_devices_platform_label(platform)} second={osVersion} />
          </div>
        </div>
      );
    },
  },
  {
    id: 'device',
    header: admin.admin_devices_col_device,
    cell: ({ deviceName, appVersion }) => (
      <TwoLines first={deviceName || '—'} second={appVersion && `v${appVersion}`} />
    ),
  },
  {
    id: 'lastSeen',
    header: admin.admin_devices_col_last_seen,
    cell: ({ lastSeenAt, isOnline, lastHeartbeatAt }) => (
      <TwoLines
        first={formatDeviceTimeAgo(lastSeenAt)}
        second={
          isOnline && lastHeartbeatAt && `${admin.admin_devices_heartbeat}: ${formatDeviceTimeAgo(lastHeartbeatAt)}`
        }
      />
    ),
  },
  {
    id: 'capabilities',
    header: admin.admin_devices_col_capabilities,
    cell: (device) => <DeviceCapabilityList {...device} />,
  },
  { id: 'status', header: admin.admin_devices_col_status, cell: (device) => <DeviceStatusBadge {...device} /> },
  {
    id: 'actions',
    header: admin.admin_devices_col_actions,
    cell: (device) =>
      !device.revokedAt && (
        <AdminButton
          variant="destructiveSoft"
          size="xs"
          data-testid={`admin-devices-revoke-${device.id}`}
          onClick={() => onRevoke(device)}
        >
          {admin.admin_devices_revoke_btn}
        </AdminButton>
      ),
  },
];
