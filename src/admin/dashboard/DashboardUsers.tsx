import type { DashboardOperations, DashboardUserRow } from '#core/api/admin/dashboard.ts';
import { AdminDataTable } from '../frame/widgets/AdminDataTable.tsx';
import { AdminDataTablePagination } from '../frame/widgets/AdminDataTablePagination.tsx';
import { AdminPanel } from '../frame/widgets/AdminPanel.tsx';
import { AdminEmptyState } from '../frame/widgets/AdminStates.tsx';
import { TwoLines } from '../frame/widgets/cells.tsx';
import { labelTable } from '../frame/widgets/labelTable.tsx';
import { type AdminColumn, useAdminTable } from '../frame/widgets/useAdminTable.ts';
import { DASHBOARD_USER_PAGE_SIZE, offsetOfPage } from './dashboardFilters.ts';
import {
  dashboardPlatformLabel,
  formatDashboardCount,
  formatDashboardDateTime,
  formatOnlineDuration,
} from './dashboardFormats.ts';

const ACTIVITY_SEGMENT_BADGES = labelTable({
  online_chat: ['上线且聊天', 'success'],
  online_only: ['只上线', 'accent'],
  chat_only: ['只聊天', 'warning'],
  inactive: '未活跃',
});

const columns: AdminColumn<DashboardUserRow>[] = [
  {
    id: 'user',
    header: '用户',
    className: 'max-w-52',
    cell: (row) => <TwoLines first={row.displayName} second={row.email ?? row.phone ?? row.id} />,
  },
  { id: 'segment', header: '分层', cell: (row) => <ACTIVITY_SEGMENT_BADGES.Badge value={row.activitySegment} /> },
  { id: 'activeDays', header: '7天上线', align: 'right', cell: (row) => `${row.activeDays7d} 天` },
  { id: 'minutes', header: '在线时长', align: 'right', cell: (row) => formatOnlineDuration(row.totalOnlineMinutes) },
  { id: 'sessions', header: '上线次数', align: 'right', cell: (row) => row.sessionCount },
  {
    id: 'messages',
    header: '消息/对话',
    align: 'right',
    cell: (row) => `${row.messageCount} / ${row.conversationCount}`,
  },
  { id: 'platform', header: '平台', cell: (row) => dashboardPlatformLabel(row.primaryPlatform) },
  { id: 'lastOnline', header: '最近上线', cell: (row) => formatDashboardDateTime(row.lastOnlineAt) },
  { id: 'lastMessage', header: '最近聊天', cell: (row) => formatDashboardDateTime(row.lastMessageAt) },
];

interface DashboardUsersProps {
  operations: DashboardOperations;
  offset: number;
  onOffsetChange: (offset: number) => void;
  onSelect: (user: DashboardUserRow) => void;
}

export function DashboardUsers({ operations, offset, onOffsetChange, onSelect }: DashboardUsersProps) {
  const { userRows, pagination } = operations;
  const table = useAdminTable({ data: userRows, columns });
  const page = pagination?.page ?? Math.floor(offset / DASHBOARD_USER_PAGE_SIZE) + 1;
  const pages = pagination?.totalPages || 1;
  const total = pagination?.total ?? 0;
  return (
    <AdminPanel isBare title="用户明细" description={`共 ${formatDashboardCount(total)} 位，第 ${page}/${pages} 页`}>
      {userRows.length === 0 ? (
        <AdminEmptyState title="当前筛选条件下没有用户" />
      ) : (
        <>
          <AdminDataTable table={table} onRowClick={onSelect} />
          <AdminDataTablePagination
            page={page}
            pageCount={pages}
            totalCount={total}
            onPageChange={(wanted) => onOffsetChange(offsetOfPage(wanted, DASHBOARD_USER_PAGE_SIZE))}
          />
        </>
      )}
    </AdminPanel>
  );
}
