import { useState } from 'react';
import { usePage, usePager } from '#admin/frame/data/usePager.ts';
import { useAdminDrawerActions } from '#admin/frame/entities/drawerStack.tsx';
import { AdminColumnMenu } from '#admin/frame/widgets/AdminColumnMenu.tsx';
import { AdminDataTable } from '#admin/frame/widgets/AdminDataTable.tsx';
import { AdminDataTablePagination } from '#admin/frame/widgets/AdminDataTablePagination.tsx';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminSelect } from '#admin/frame/widgets/AdminSelect.tsx';
import { AdminToolbar, AdminToolbarActions } from '#admin/frame/widgets/AdminToolbar.tsx';
import { useAdminTable } from '#admin/frame/widgets/useAdminTable.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { AdminFilterBar } from '../filters/AdminFilterBar.tsx';
import { USER_FILTER_FIELDS, USER_GROUP_LABELS } from './userFilters.ts';
import { useAdminUsers } from './userListQueries.ts';
import { nameOfUser, useUserColumns } from './useUserColumns.tsx';
import { useUserFilters } from './useUserFilters.ts';

const USER_SORT_OPTIONS = [
  { value: 'created_at:desc', label: '最新注册' },
  { value: 'created_at:asc', label: '最早注册' },
  { value: 'last_active_at:desc', label: '最近活跃' },
  { value: 'last_active_at:asc', label: '最早活跃' },
  { value: 'total_tokens:desc', label: 'Tokens 最多' },
  { value: 'total_tokens:asc', label: 'Tokens 最少' },
  { value: 'wechat_active:desc', label: '已接入微信优先' },
  { value: 'wechat_active:asc', label: '未接入微信优先' },
  { value: 'is_online:desc', label: '在线优先' },
  { value: 'is_online:asc', label: '离线优先' },
];

export function AdminUsers() {
  const { admin } = useI18n();
  const drawers = useAdminDrawerActions();
  const { state, setState, reset, filters } = useUserFilters();
  const paging = usePage(filters);
  const [sorting, setSorting] = useState('last_active_at:desc');
  const [sort, order] = sorting.split(':');

  const users = useAdminUsers({ page: paging.page, pageSize: 20, ...filters, sort, order });
  const table = useAdminTable({ data: users.data?.data, columns: useUserColumns(), groupBy: state.groupBy });
  const pager = usePager(paging, users);

  return (
    <AdminPage testId="admin-users" title={admin.users} description="管理用户账号、权限与状态">
      <AdminToolbar className="items-start">
        <AdminFilterBar fields={USER_FILTER_FIELDS} state={state} onChange={setState} onReset={reset} />
        <AdminToolbarActions>
          <AdminSelect
            testId="admin-users-sort"
            aria-label="排序方式"
            value={sorting}
            options={USER_SORT_OPTIONS}
            onValueChange={setSorting}
          />
          <AdminColumnMenu table={table} />
        </AdminToolbarActions>
      </AdminToolbar>
      <AdminQueryState query={users} errorText={admin.loading_error}>
        {() => (
          <>
            <AdminDataTable
              table={table}
              groupLabels={USER_GROUP_LABELS}
              onRowClick={(user) => drawers.push({ kind: 'user', id: user.id, label: nameOfUser(user) })}
            />
            <AdminDataTablePagination {...pager} />
          </>
        )}
      </AdminQueryState>
    </AdminPage>
  );
}
