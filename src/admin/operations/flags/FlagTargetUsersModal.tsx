import { useState } from 'react';
import { usePage } from '#admin/frame/data/usePager.ts';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminDataTable } from '#admin/frame/widgets/AdminDataTable.tsx';
import { AdminDialog } from '#admin/frame/widgets/AdminDialog.tsx';
import { AdminLoadError } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminSubmittedSearch } from '#admin/frame/widgets/AdminSubmittedSearch.tsx';
import { AdminToolbar } from '#admin/frame/widgets/AdminToolbar.tsx';
import { TwoLines } from '#admin/frame/widgets/cells.tsx';
import { type AdminColumn, useAdminTable } from '#admin/frame/widgets/useAdminTable.ts';
import type { FlagTargetUser } from '#core/api/admin/featureFlags.ts';
import { TARGETS_PAGE_SIZE, useAdminFeatureFlagTargets } from './flagQueries.ts';
import type { FlagRow } from './flagRows.ts';

const columns: AdminColumn<FlagTargetUser>[] = [
  {
    id: 'user',
    header: '用户',
    cell: ({ id, nickname }) => <TwoLines first={nickname ?? id} second={<span className="font-mono">{id}</span>} />,
  },
  {
    id: 'contact',
    header: '联系方式',
    cell: ({ email, phone }) => <TwoLines first={email ?? '-'} second={phone ?? '-'} />,
  },
  {
    id: 'reason',
    header: '命中原因',
    cell: ({ reason, bucket }) => (bucket === null ? reason : `${reason} · bucket ${bucket}`),
  },
];

/** Keeps its search from one opening to the next, but not its page. */
export function FlagTargetUsersModal({
  flag,
  isOpen,
  onClose,
}: {
  flag: FlagRow;
  isOpen: boolean;
  onClose: () => void;
}) {
  const [search, setSearch] = useState('');
  return (
    <AdminDialog isOpen={isOpen} onClose={onClose} title={flag.name} className="max-w-2xl">
      <TargetUsers flagKey={flag.key} search={search} onSearch={setSearch} />
    </AdminDialog>
  );
}

function TargetUsers({
  flagKey,
  search,
  onSearch,
}: {
  flagKey: string;
  search: string;
  onSearch: (search: string) => void;
}) {
  const { page, setPage } = usePage(search);
  const targets = useAdminFeatureFlagTargets({ key: flagKey, page, q: search });
  const { isFetching } = targets;
  const table = useAdminTable({ data: isFetching ? undefined : targets.data?.data, columns });
  const { total = '—', totalPages, pageSize, hasMore } = targets.data?.pagination ?? {};
  if (targets.isError && !isFetching) return <AdminLoadError query={targets} />;
  return (
    <>
      <p className="text-muted -mt-3">当前已保存规则命中的用户，共 {total} 人</p>
      <AdminToolbar>
        <AdminSubmittedSearch
          hasButton
          testId="target-users-search"
          placeholder="搜索 userId、昵称、邮箱、手机号"
          value={search}
          onSubmit={onSearch}
        />
      </AdminToolbar>
      <AdminDataTable
        table={table}
        emptyText={isFetching ? '加载中...' : '暂无命中用户'}
        className="h-[min(26rem,45dvh)]"
      />
      <div className="flex flex-wrap items-center gap-2">
        <span className="text-muted mr-auto tabular-nums">
          共 {total} 人，第 {page}/{totalPages || 1} 页，每页 {pageSize || TARGETS_PAGE_SIZE} 人
        </span>
        <AdminButton
          variant="secondary"
          size="xs"
          isStep
          disabled={page <= 1 || isFetching}
          onClick={() => setPage(page - 1)}
        >
          上一页
        </AdminButton>
        <AdminButton
          variant="secondary"
          size="xs"
          isStep
          disabled={!hasMore || isFetching}
          onClick={() => setPage(page + 1)}
        >
          下一页
        </AdminButton>
      </div>
    </>
  );
}
