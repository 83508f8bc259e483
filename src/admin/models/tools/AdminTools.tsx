import { SlidersHorizontal, Wrench } from 'lucide-react';
import { useState } from 'react';
import { Link } from 'react-router';
import { adminPaths } from '#admin/frame/adminPaths.ts';
import { useListFilters } from '#admin/frame/data/useListFilters.ts';
import { formatCount } from '#admin/frame/formats.ts';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminSelect, plainOptions } from '#admin/frame/widgets/AdminSelect.tsx';
import { AdminStatCard, AdminStatGrid } from '#admin/frame/widgets/AdminStatCard.tsx';
import { AdminEmptyState } from '#admin/frame/widgets/AdminStates.tsx';
import { AdminSubmittedSearch } from '#admin/frame/widgets/AdminSubmittedSearch.tsx';
import { AdminToolbar } from '#admin/frame/widgets/AdminToolbar.tsx';
import { confirmTestIds } from '#admin/frame/widgets/confirmTestIds.ts';
import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import type { AdminToolRecord } from '#core/api/admin/tools.ts';
import { ConfirmAction } from '#shell/overlays/ConfirmAction.tsx';
import { Skeleton } from '#shell/ui/Skeleton.tsx';
import { useAdminTools, useSetAdminToolEnabled } from './toolQueries.ts';

const statuses = labelTable({ true: '仅启用', false: '仅停用' }).optionsWithAll('全部状态');

const verbFor = (tool: AdminToolRecord | null) => (tool?.enabled ? '停用' : '启用');

export function AdminTools() {
  const { filters, setFilters } = useListFilters(
    { q: '', category: '', enabled: '' },
    { inUrl: ['q', 'category', 'enabled'], history: 'push' },
  );
  const enabled = filters.enabled ? filters.enabled === 'true' : undefined;
  const tools = useAdminTools({ q: filters.q || undefined, category: filters.category || undefined, enabled });
  const setEnabled = useSetAdminToolEnabled();
  const [switched, setSwitched] = useState<AdminToolRecord | null>(null);
  const summary = tools.data?.summary;
  const categories = plainOptions(summary?.categories ?? []);
  const verb = verbFor(switched);

  return (
    <AdminPage
      testId="admin-tools"
      title="工具管理"
      description="配置工具启停、摘要、优先级和注入阈值。页面拆成列表、详情、策略，不做大工作台。"
      actions={
        <AdminButton asChild variant="secondary">
          <Link to={adminPaths.toolPolicy}>
            <SlidersHorizontal />
            注入策略
          </Link>
        </AdminButton>
      }
    >
      <AdminStatGrid className="grid-cols-3">
        <AdminStatCard title="总工具数" value={formatCount(summary?.total)} />
        <AdminStatCard title="当前启用" value={formatCount(summary?.enabled)} />
        <AdminStatCard title="工具分类" value={formatCount(summary?.categories.length)} />
      </AdminStatGrid>
      <AdminToolbar>
        <AdminSubmittedSearch
          hasButton
          testId="admin-tools-search"
          placeholder="搜索工具名 / 用途"
          value={filters.q}
          onSubmit={(q) => setFilters({ q })}
        />
        <AdminSelect
          testId="admin-tools-filter-category"
          aria-label="分类"
          options={[{ value: '', label: '全部分类' }, ...categories]}
          value={filters.category}
          onValueChange={(category) => setFilters({ category })}
        />
        <AdminSelect
          testId="admin-tools-filter-enabled"
          aria-label="状态"
          options={statuses}
          value={String(enabled ?? '')}
          onValueChange={(value) => setFilters({ enabled: value })}
        />
      </AdminToolbar>
      <AdminQueryState
        query={tools}
        errorText="工具配置加载失败。"
        loading={<Skeleton count={4} />}
        isEmpty={({ items }) => !items.length}
        empty={<AdminEmptyState title="暂无工具" description="当前筛选条件下没有工具。" />}
      >
        {({ items }) => (
          <ul className="divide-y rounded-lg border">
            {items.map((tool) => (
              <ToolRow key={tool.name} tool={tool} onSwitch={() => setSwitched(tool)} />
            ))}
          </ul>
        )}
      </AdminQueryState>
      <ConfirmAction
        mutation={setEnabled}
        target={switched && { name: switched.name, enabled: !switched.enabled }}
        onClose={() => setSwitched(null)}
        title={`确认${verb}工具`}
        description={`工具「${switched?.name}」${verb}后会立即影响后台工具注入和调用，确认继续吗？`}
        confirmLabel={`确认${verb}`}
        confirmVariant={switched?.enabled ? 'destructive' : 'default'}
        {...confirmTestIds('admin-tools-confirm')}
        confirmTestId="admin-tools-confirm-submit"
      />
    </AdminPage>
  );
}

const ToolRow = ({ tool, onSwitch }: { tool: AdminToolRecord; onSwitch: () => void }) => (
  <li data-testid={`admin-tool-row-${tool.name}`} className="flex items-center gap-3 px-4 py-2.5 text-xs">
    <Wrench className="text-muted size-4 shrink-0" />
    <div className="min-w-0 flex-1">
      <div className="flex flex-wrap items-center gap-x-2">
        <Link to={adminPaths.tool(tool.name)} className="hover:text-accent font-mono font-medium wrap-anywhere">
          {tool.name}
        </Link>
        <AdminBadge>{tool.category}</AdminBadge>
        <span className="text-2xs text-muted tabular-nums">priority {tool.priority}</span>
      </div>
      <p className="text-muted truncate">{tool.summary}</p>
    </div>
    <AdminButton
      variant={tool.enabled ? 'destructiveSoft' : 'secondary'}
      size="xs"
      data-testid={`admin-tool-action-${tool.name}`}
      onClick={onSwitch}
    >
      {verbFor(tool)}
    </AdminButton>
  </li>
);
