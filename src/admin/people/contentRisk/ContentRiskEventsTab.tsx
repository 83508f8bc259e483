import { useState } from 'react';
import { useListFilters } from '#admin/frame/data/useListFilters.ts';
import { usePager } from '#admin/frame/data/usePager.ts';
import { formatAdminDateTime, truncateText } from '#admin/frame/formats.ts';
import { AdminDataTable } from '#admin/frame/widgets/AdminDataTable.tsx';
import { AdminDataTablePagination } from '#admin/frame/widgets/AdminDataTablePagination.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminSelect } from '#admin/frame/widgets/AdminSelect.tsx';
import { AdminSideDrawer } from '#admin/frame/widgets/AdminSideDrawer.tsx';
import { AdminEmptyState } from '#admin/frame/widgets/AdminStates.tsx';
import { AdminToolbar, AdminToolbarActions, AdminToolbarSearch } from '#admin/frame/widgets/AdminToolbar.tsx';
import { type AdminColumn, useAdminTable } from '#admin/frame/widgets/useAdminTable.ts';
import type { ContentRiskEvent } from '#core/api/admin/contentRisk.ts';
import { ContentRiskEventDetail } from './ContentRiskEventDetail.tsx';
import { ContentRiskScanForm } from './ContentRiskScanForm.tsx';
import { ContentRiskScanJobs } from './ContentRiskScanJobs.tsx';
import { RefetchButton } from './RefetchButton.tsx';
import {
  RISK_CATEGORY_LABELS,
  RISK_EVENT_STATUS_LABELS,
  RISK_SEVERITY_LABELS,
  RISK_SOURCE_LABELS,
} from './riskLabels.ts';
import { EVENTS_PAGE_SIZE, riskEventsKey, scanJobsKey, useAdminContentRiskEvents } from './riskQueries.ts';

const FIRST_FILTERS = { status: 'open', sourceType: '', severity: '', category: '', q: '' };

const SELECTS = [
  {
    name: 'status',
    testId: 'admin-risk-status',
    label: '风险事件状态',
    options: RISK_EVENT_STATUS_LABELS.optionsWithAll('全部状态'),
  },
  {
    name: 'sourceType',
    testId: 'admin-risk-source',
    label: '风险来源',
    options: RISK_SOURCE_LABELS.optionsWithAll('全部来源'),
  },
  {
    name: 'severity',
    testId: 'admin-risk-severity',
    label: '风险级别',
    options: RISK_SEVERITY_LABELS.optionsWithAll('全部风险级别'),
  },
  {
    name: 'category',
    testId: 'admin-risk-category',
    label: '风险分类',
    options: RISK_CATEGORY_LABELS.optionsWithAll('全部分类'),
  },
] as const;

const columns: AdminColumn<ContentRiskEvent>[] = [
  {
    id: 'severity',
    header: '级别',
    size: 72,
    cell: (event) => <RISK_SEVERITY_LABELS.Badge value={event.maxSeverity} />,
  },
  { id: 'source', header: '来源', size: 110, cell: (event) => RISK_SOURCE_LABELS.label(event.sourceType) },
  {
    id: 'preview',
    header: '内容预览',
    size: 340,
    className: 'min-w-60 wrap-anywhere whitespace-normal',
    cell: (event) => truncateText(event.contentPreview, 96),
  },
  {
    id: 'categories',
    header: '分类',
    size: 130,
    cell: (event) => event.categories.map((key) => RISK_CATEGORY_LABELS.label(key)).join(' / '),
  },
  { id: 'terms', header: '命中词', size: 150, cell: (event) => event.matchedTerms.slice(0, 4).join(' / ') },
  { id: 'status', header: '状态', size: 90, cell: (event) => <RISK_EVENT_STATUS_LABELS.Badge value={event.status} /> },
  {
    id: 'time',
    header: '时间',
    size: 150,
    className: 'text-muted tabular-nums',
    cell: (event) => formatAdminDateTime(event.createdAt),
  },
];

export function ContentRiskEventsTab() {
  const list = useListFilters(FIRST_FILTERS);
  const { filters, setFilters, page } = list;
  const events = useAdminContentRiskEvents({ ...filters, q: filters.q.trim(), page, limit: EVENTS_PAGE_SIZE });
  const table = useAdminTable({ data: events.data?.data, columns });
  const pager = usePager(list, events);
  const [selected, setSelected] = useState<ContentRiskEvent | null>(null);
  const close = () => setSelected(null);

  return (
    <>
      <div className="grid grid-cols-1 rounded-lg border xl:grid-cols-[minmax(0,1fr)_20rem]">
        <ContentRiskScanForm />
        <ContentRiskScanJobs />
      </div>
      <AdminToolbar>
        {SELECTS.map(({ name, testId, label, options }) => (
          <AdminSelect<string>
            key={name}
            aria-label={label}
            testId={testId}
            options={options}
            value={filters[name]}
            onValueChange={(value) => setFilters({ [name]: value })}
          />
        ))}
        <AdminToolbarSearch
          testId="admin-risk-search"
          placeholder="搜索内容预览..."
          value={filters.q}
          onChange={(q) => setFilters({ q })}
        />
        <AdminToolbarActions>
          <RefetchButton queryKey={riskEventsKey}>刷新</RefetchButton>
          <RefetchButton queryKey={scanJobsKey} testId="admin-risk-scan-jobs-refresh">
            刷新扫描任务
          </RefetchButton>
        </AdminToolbarActions>
      </AdminToolbar>
      <AdminQueryState
        query={events}
        errorText="风险事件加载失败"
        empty={<AdminEmptyState testId="admin-risk-empty" title="暂无风险事件" />}
      >
        {() => (
          <>
            <AdminDataTable table={table} onRowClick={setSelected} isRowActive={({ id }) => id === selected?.id} />
            <AdminDataTablePagination {...pager} />
          </>
        )}
      </AdminQueryState>
      <AdminSideDrawer
        testId="admin-risk-event-drawer"
        title="风险事件详情"
        width="min(620px, 100%)"
        isOpen={selected !== null}
        onClose={close}
      >
        {selected && <ContentRiskEventDetail key={selected.id} event={selected} onDone={close} />}
      </AdminSideDrawer>
    </>
  );
}
