import { CalendarPlus, Clock, ImageIcon, MessageSquareText } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useListFilters } from '#admin/frame/data/useListFilters.ts';
import { usePager } from '#admin/frame/data/usePager.ts';
import { AdminDataTable } from '#admin/frame/widgets/AdminDataTable.tsx';
import { AdminDataTablePagination } from '#admin/frame/widgets/AdminDataTablePagination.tsx';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminSelect } from '#admin/frame/widgets/AdminSelect.tsx';
import { AdminStatGrid } from '#admin/frame/widgets/AdminStatCard.tsx';
import { AdminEmptyState, AdminLoadingState } from '#admin/frame/widgets/AdminStates.tsx';
import { AdminSubmittedSearch } from '#admin/frame/widgets/AdminSubmittedSearch.tsx';
import { AdminToolbar } from '#admin/frame/widgets/AdminToolbar.tsx';
import { KpiCard } from '#admin/frame/widgets/KpiCard.tsx';
import { RefreshButton, refreshing } from '#admin/frame/widgets/RefreshButton.tsx';
import { useAdminTable } from '#admin/frame/widgets/useAdminTable.ts';
import type { FeedbackTotals } from '#core/api/admin/feedback.ts';
import { feedbackColumns, feedbackStatuses, feedbackTypes } from './feedbackColumns.tsx';
import { FeedbackDetailPanel } from './FeedbackDetailPanel.tsx';
import { useAdminFeedbackDetail, useAdminFeedbackList, useAdminFeedbackOverview } from './feedbackQueries.ts';

const loading = <AdminLoadingState message="正在加载反馈记录..." />;

export function AdminFeedbackStats() {
  const list = useListFilters({ q: '', feedbackType: 'all', status: 'all' });
  const [viewedId, setViewedId] = useState<string | null>(null);
  const overview = useAdminFeedbackOverview();
  const records = useAdminFeedbackList(list.filters, list.page);
  const detail = useAdminFeedbackDetail(viewedId);
  const pager = usePager(list, records);
  const table = useAdminTable({ data: records.data?.data, columns: useMemo(() => feedbackColumns(setViewedId), []) });
  const refresh = refreshing(overview, records, ...(viewedId ? [detail] : []));

  return (
    <AdminPage
      testId="admin-feedback-stats"
      title="反馈统计"
      description="集中查看用户反馈、问题类型分布和处理状态，方便运营与产品一起跟进。"
      actions={<RefreshButton disabled={refresh.isFetching} {...refresh} />}
    >
      <AdminQueryState query={overview} loading={<AdminLoadingState className="py-6" />}>
        {(totals) => <TotalCards {...totals} />}
      </AdminQueryState>
      <AdminPanel
        isBare
        title="反馈记录"
        description="支持按关键字、反馈类型和处理状态筛选，下面展示最近提交的记录。"
        actions={
          records.data && (
            <span className="text-muted text-xs tabular-nums">
              共 {pager.totalCount} 条，当前第 {list.page}/{pager.pageCount} 页
            </span>
          )
        }
      >
        <AdminToolbar>
          <AdminSubmittedSearch
            hasButton
            testId="admin-feedback-search"
            placeholder="搜索用户、页面、反馈内容"
            value={list.filters.q}
            onSubmit={(q) => list.setFilters({ q })}
          />
          <AdminSelect
            aria-label="按反馈类型筛选"
            options={feedbackTypes.optionsWithAll('全部类型', 'all')}
            value={list.filters.feedbackType}
            onValueChange={(feedbackType) => list.setFilters({ feedbackType })}
          />
          <AdminSelect
            aria-label="按处理状态筛选"
            options={feedbackStatuses.optionsWithAll('全部状态', 'all')}
            value={list.filters.status}
            onValueChange={(status) => list.setFilters({ status })}
          />
        </AdminToolbar>
        {records.isPlaceholderData ? (
          loading
        ) : (
          <AdminQueryState query={records} loading={loading} empty={<AdminEmptyState title="暂无符合条件的反馈记录" />}>
            {() => (
              <>
                <AdminDataTable table={table} />
                <AdminDataTablePagination {...pager} />
              </>
            )}
          </AdminQueryState>
        )}
      </AdminPanel>
      <FeedbackDetailPanel id={viewedId} onClose={() => setViewedId(null)} />
    </AdminPage>
  );
}

const TotalCards = ({ total, today, pending, withImages }: FeedbackTotals) => (
  <AdminStatGrid>
    <KpiCard compact title="反馈总数" value={total} description="累计收到的用户反馈数" icon={<MessageSquareText />} />
    <KpiCard compact title="今日新增" value={today} description="今天新提交的反馈" icon={<CalendarPlus />} />
    <KpiCard compact title="待处理" value={pending} description="还没有开始跟进的反馈" icon={<Clock />} />
    <KpiCard compact title="含截图" value={withImages} description="带截图的反馈记录" icon={<ImageIcon />} />
  </AdminStatGrid>
);
