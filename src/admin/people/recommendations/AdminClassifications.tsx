import { RefreshCw, Sparkles } from 'lucide-react';
import { useCallback, useMemo, useState } from 'react';
import { reasonOf } from '#admin/frame/data/reasonOf.ts';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminChoiceButtons } from '#admin/frame/widgets/AdminChoiceButtons.tsx';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminLoadingState } from '#admin/frame/widgets/AdminStates.tsx';
import { AdminToolbar, AdminToolbarActions, AdminToolbarSearch } from '#admin/frame/widgets/AdminToolbar.tsx';
import { AdminWindowedTable } from '#admin/frame/widgets/AdminWindowedTable.tsx';
import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import { useAdminTable } from '#admin/frame/widgets/useAdminTable.ts';
import type { AdminClassificationItem, AdminClassificationList } from '#core/api/admin/classifications.ts';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { ClassificationDrawer } from './ClassificationDrawer.tsx';
import {
  useAdminClassifications,
  useClassifyAdminPendingTemplates,
  useClassifyAdminStaleTemplates,
  useClassifyAdminTemplate,
} from './classificationQueries.ts';
import { filterClassifications } from './listFilters.ts';
import { useClassificationColumns } from './useClassificationColumns.tsx';

const STATUS_FILTERS = labelTable({ all: '全部', classified: '已分类', pending: '未分类', stale: '待补齐' }).options;

interface Feedback {
  tone: 'success' | 'error';
  message: string;
}

const failure = (error: Error): Feedback => ({ tone: 'error', message: reasonOf(error, '提交分类任务失败') });

const FeedbackBanner = ({ tone, message }: Feedback) => (
  <p
    role={tone === 'error' ? 'alert' : 'status'}
    data-testid="admin-classifications-feedback"
    className={mergeClassNames(
      'rounded-lg px-3 py-2.5 wrap-anywhere',
      tone === 'error' ? 'bg-destructive-soft text-destructive' : 'bg-success-soft text-success',
    )}
  >
    {message}
  </p>
);

const countOf = (list: AdminClassificationList | undefined, status: 'pending' | 'stale'): number =>
  list?.[status] ?? list?.items.filter((item) => item.status === status).length ?? 0;

export function AdminClassifications() {
  const list = useAdminClassifications();
  const { mutate: classify, ...single } = useClassifyAdminTemplate({ errorToast: false });
  const pendingBatch = useClassifyAdminPendingTemplates({ errorToast: false });
  const staleBatch = useClassifyAdminStaleTemplates({ errorToast: false });
  const [filters, setFilters] = useState({ status: 'all', search: '' });
  const [openId, setOpenId] = useState<string | null>(null);
  const [feedback, setFeedback] = useState<Feedback | null>(null);

  const classifyOne = useCallback(
    ({ id, name }: AdminClassificationItem) =>
      classify(id, {
        onSuccess: () => setFeedback({ tone: 'success', message: `${name} 已加入分类队列` }),
        onError: (error) => setFeedback(failure(error)),
      }),
    [classify],
  );

  const classifyAll = (batch: typeof pendingBatch, kind: string) =>
    batch.mutate(undefined, {
      onSuccess: ({ queued }) =>
        setFeedback({ tone: 'success', message: queued > 0 ? `已提交 ${queued} 个${kind}` : `没有${kind}需要处理` }),
      onError: (error) => setFeedback(failure(error)),
    });

  const { items, total = 0, classified = 0 } = list.data ?? {};
  const pending = countOf(list.data, 'pending');
  const stale = countOf(list.data, 'stale');
  const shown = useMemo(() => items && filterClassifications(items, filters), [items, filters]);
  const columns = useClassificationColumns(classifyOne, single.isPending ? single.variables : undefined);
  const table = useAdminTable({ data: shown, columns });

  if (list.isPending) return <AdminLoadingState testId="admin-classifications-loading" />;
  return (
    <AdminPage
      title="角色分类标签"
      description={
        list.isLoadingError
          ? undefined
          : `共 ${total} 个角色模板，已分类 ${classified} 个，未分类 ${pending} 个，待补齐 ${stale} 个`
      }
    >
      <AdminToolbar>
        <AdminToolbarSearch
          testId="admin-classifications-search"
          placeholder="搜索角色名/方向/气质…"
          value={filters.search}
          onChange={(search) => setFilters({ ...filters, search })}
        />
        <AdminChoiceButtons<string>
          label="分类状态"
          choices={STATUS_FILTERS}
          value={filters.status}
          onChange={(status) => setFilters({ ...filters, status })}
        />
        <AdminToolbarActions>
          <AdminButton
            variant="secondary"
            data-testid="admin-classifications-classify-stale"
            disabled={stale === 0 || staleBatch.isPending}
            onClick={() => classifyAll(staleBatch, '待补齐角色')}
          >
            {staleBatch.isPending ? <Spinner /> : <RefreshCw />}
            补齐新增标签
          </AdminButton>
          <AdminButton
            variant="success"
            data-testid="admin-classifications-classify-pending"
            disabled={pending === 0 || pendingBatch.isPending}
            onClick={() => classifyAll(pendingBatch, '未分类角色')}
          >
            {pendingBatch.isPending ? <Spinner /> : <Sparkles />}
            批量分类未分类
          </AdminButton>
        </AdminToolbarActions>
      </AdminToolbar>
      {feedback && <FeedbackBanner {...feedback} />}
      <AdminQueryState query={list}>
        {() => (
          <AdminWindowedTable
            testId="admin-classifications-table"
            table={table}
            onRowClick={({ id }) => setOpenId(id)}
            isRowActive={({ id }) => id === openId}
          />
        )}
      </AdminQueryState>
      <ClassificationDrawer
        templateId={openId}
        item={items?.find(({ id }) => id === openId)}
        onClose={() => setOpenId(null)}
      />
    </AdminPage>
  );
}
