import { Ban, Laptop, MonitorSmartphone, Wifi } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useListFilters } from '#admin/frame/data/useListFilters.ts';
import { usePager } from '#admin/frame/data/usePager.ts';
import { AdminDataTable } from '#admin/frame/widgets/AdminDataTable.tsx';
import { AdminDataTablePagination } from '#admin/frame/widgets/AdminDataTablePagination.tsx';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminSelect } from '#admin/frame/widgets/AdminSelect.tsx';
import { AdminEmptyState, AdminLoadingState } from '#admin/frame/widgets/AdminStates.tsx';
import { AdminToolbar } from '#admin/frame/widgets/AdminToolbar.tsx';
import { KpiCard } from '#admin/frame/widgets/KpiCard.tsx';
import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import { RefreshButton, refreshing } from '#admin/frame/widgets/RefreshButton.tsx';
import { useAdminTable } from '#admin/frame/widgets/useAdminTable.ts';
import type { AdminDevice, AdminDeviceStats } from '#core/api/admin/devices.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { ConfirmDialog } from '#shell/overlays/ConfirmDialog.tsx';
import { PlaceholderCards } from '../PlaceholderCards.tsx';
import { deviceColumns } from './deviceColumns.tsx';
import { DEVICES_PAGE_SIZE, useAdminDevices, useAdminDeviceStats, useRevokeAdminDevice } from './deviceQueries.ts';

const DEVICE_PLATFORMS = ['web', 'ios', 'android', 'macos', 'windows', 'sandbox'];
const STATS_GRID = 'grid grid-cols-2 gap-3 max-sm:*:first:col-span-2 sm:grid-cols-3';

export function AdminDevices() {
  const { admin } = useI18n();
  const list = useListFilters({ platform: '', online: '' });
  const { platform, online } = list.filters;
  const devices = useAdminDevices({
    page: list.page,
    pageSize: DEVICES_PAGE_SIZE,
    platform: platform || undefined,
    online: online ? online === 'true' : undefined,
  });
  const pager = usePager(list, devices);
  const revoke = useRevokeAdminDevice();
  const [revoked, setRevoked] = useState<AdminDevice | null>(null);
  const table = useAdminTable({
    data: devices.data?.data,
    columns: useMemo(() => deviceColumns(admin, setRevoked), [admin]),
  });

  const platforms = DEVICE_PLATFORMS.map((value) => ({ value, label: admin.admin_devices_platform_label(value) }));
  const statuses = labelTable({ true: admin.admin_devices_filter_online, false: admin.admin_devices_filter_offline });
  return (
    <AdminPage
      testId="admin-devices"
      title={admin.admin_devices_title}
      description={admin.admin_devices_subtitle}
      actions={
        <RefreshButton
          variant="ghost"
          data-testid="admin-devices-refresh"
          disabled={devices.isFetching}
          {...refreshing(devices)}
        />
      }
    >
      <DeviceStatsCards />
      <AdminToolbar className="text-xs">
        <span className="text-muted">{admin.admin_devices_filter_platform}</span>
        <AdminSelect
          testId="admin-devices-filter-platform"
          aria-label={admin.admin_devices_filter_platform}
          options={[{ value: '', label: admin.admin_devices_filter_all_platforms }, ...platforms]}
          value={platform}
          onValueChange={(value) => list.setFilters({ platform: value })}
        />
        <span className="text-muted ml-2">{admin.admin_devices_filter_status}</span>
        <AdminSelect
          testId="admin-devices-filter-status"
          aria-label={admin.admin_devices_filter_status}
          options={statuses.optionsWithAll(admin.admin_devices_filter_all_status)}
          value={online}
          onValueChange={(value) => list.setFilters({ online: value })}
        />
      </AdminToolbar>
      <AdminQueryState
        query={devices}
        loading={<AdminLoadingState testId="admin-devices-loading" />}
        empty={
          <AdminEmptyState
            testId="admin-devices-empty"
            icon={<MonitorSmartphone />}
            title={admin.admin_devices_empty}
          />
        }
      >
        {() => (
          <>
            <AdminDataTable testId="admin-devices-table" table={table} />
            <AdminDataTablePagination {...pager} />
          </>
        )}
      </AdminQueryState>
      <ConfirmDialog
        isOpen={revoked !== null}
        onClose={() => setRevoked(null)}
        onConfirm={() => {
          if (revoked) revoke.mutate(revoked);
          setRevoked(null);
        }}
        title={admin.admin_devices_revoke_btn}
        description={admin.admin_devices_revoke_confirm}
        confirmLabel={admin.admin_devices_revoke_btn}
        confirmVariant="destructive"
        cancelLabel="取消"
        confirmTestId={`admin-devices-revoke-confirm-${revoked?.id}`}
        cancelTestId={`admin-devices-revoke-cancel-${revoked?.id}`}
      />
    </AdminPage>
  );
}

function DeviceStatsCards() {
  const { admin } = useI18n();
  const describe = (counts: AdminDeviceStats['byPlatform'], count: 'total' | 'online') =>
    counts
      .filter((entry) => entry[count] > 0)
      .map((entry) => `${admin.admin_devices_platform_label(entry.platform)}: ${entry[count]}`)
      .join(' · ') || '—';
  const stats = useAdminDeviceStats();
  return (
    <>
      <AdminQueryState query={stats} loading={<PlaceholderCards count={3} className={`${STATS_GRID} *:h-17.5`} />}>
        {({ totalDevices, totalOnline, totalRevoked, byPlatform }) => (
          <div className={STATS_GRID}>
            <KpiCard
              compact
              title={admin.admin_devices_stat_total}
              value={totalDevices}
              description={describe(byPlatform, 'total')}
              icon={<Laptop />}
            />
            <KpiCard
              compact
              title={admin.admin_devices_stat_online}
              value={totalOnline}
              description={describe(byPlatform, 'online')}
              icon={<Wifi />}
            />
            <KpiCard
              compact
              title={admin.admin_devices_stat_revoked}
              value={totalRevoked}
              description="—"
              icon={<Ban />}
            />
          </div>
        )}
      </AdminQueryState>
    </>
  );
}
