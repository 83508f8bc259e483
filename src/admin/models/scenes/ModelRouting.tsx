import { useState } from 'react';
import { formatCount } from '#admin/frame/formats.ts';
import { AdminDataTable } from '#admin/frame/widgets/AdminDataTable.tsx';
import { AdminPageHeader } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminLoadError } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminStatCard, AdminStatGrid } from '#admin/frame/widgets/AdminStatCard.tsx';
import { AdminLoadingState } from '#admin/frame/widgets/AdminStates.tsx';
import { AdminToolbar } from '#admin/frame/widgets/AdminToolbar.tsx';
import { RefreshButton, refreshing } from '#admin/frame/widgets/RefreshButton.tsx';
import { useAdminTable } from '#admin/frame/widgets/useAdminTable.ts';
import { PeriodSelect } from '../modelControls.tsx';
import { useAdminModelScenes } from '../modelQueries.ts';
import { sceneColumns } from './sceneColumns.tsx';

export function ModelRouting() {
  const [days, setDays] = useState(30);
  const query = useAdminModelScenes(days);
  const scenes = query.data;
  const table = useAdminTable({ data: scenes, columns: sceneColumns, getRowId: (scene) => scene.key });

  const error = query.isError && <AdminLoadError query={query} errorText="调用功能场景加载失败" />;
  if (!scenes) return error || <AdminLoadingState />;

  const total = (figure: 'callCount' | 'totalTokens') => scenes.reduce((sum, { usage }) => sum + usage[figure], 0);
  return (
    <div data-testid="admin-model-scenes" className="flex min-w-0 flex-col gap-4">
      <AdminPageHeader
        testId="admin-routing"
        title="调用功能场景"
        description="按 agent 调用位查看输入、输出、调用统计、Token 用量和当前接入模型。未被当前系统使用的旧类别不再展示。"
      />
      <AdminToolbar>
        <PeriodSelect days={days} onChange={setDays} />
        <RefreshButton {...refreshing(query)} />
      </AdminToolbar>
      {error}
      <AdminStatGrid>
        <AdminStatCard title="调用场景" value={formatCount(scenes.length)} />
        <AdminStatCard title="已接入模型" value={formatCount(scenes.filter((scene) => scene.currentModel).length)} />
        <AdminStatCard title="调用总次数" value={formatCount(total('callCount'))} />
        <AdminStatCard title="Tokens" value={formatCount(total('totalTokens'))} />
      </AdminStatGrid>
      <AdminDataTable
        table={table}
        rowTestId={(scene) => `admin-model-scene-row-${scene.key}`}
        emptyText="暂无可管理的调用功能场景"
      />
    </div>
  );
}
