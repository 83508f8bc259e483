import { Plus } from 'lucide-react';
import { useState } from 'react';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminDataTable } from '#admin/frame/widgets/AdminDataTable.tsx';
import { AdminDialog } from '#admin/frame/widgets/AdminDialog.tsx';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminEmptyState } from '#admin/frame/widgets/AdminStates.tsx';
import { AdminToolbar } from '#admin/frame/widgets/AdminToolbar.tsx';
import { RefreshButton, refreshing } from '#admin/frame/widgets/RefreshButton.tsx';
import { useAdminTable } from '#admin/frame/widgets/useAdminTable.ts';
import { CreatePlayForm } from './CreatePlayForm.tsx';
import { CurrentPlayPanel, PlaySessionsPanel } from './PlayPanels.tsx';
import { useAdminMarketingPlays, useAdminMarketingPlaySessions } from './playQueries.ts';
import { usePlayColumns } from './usePlayColumns.tsx';

export function AdminMarketingPlays() {
  const plays = useAdminMarketingPlays();
  const [chosenId, setChosenId] = useState<string>();
  const [isCreating, setIsCreating] = useState(false);
  const table = useAdminTable({ data: plays.data, columns: usePlayColumns(setChosenId) });
  const current = plays.data?.find(({ id }) => id === chosenId) ?? plays.data?.[0];
  const sessions = useAdminMarketingPlaySessions(current?.id);

  const closeForm = () => setIsCreating(false);
  function showCreated(id: string) {
    setChosenId(id);
    closeForm();
  }

  return (
    <AdminPage
      testId="admin-marketing-plays"
      title="活动链接"
      description="管理可分享的玩法页面，追踪用户从填写到微信接入的最小漏斗。"
      actions={
        <>
          <RefreshButton {...(current ? refreshing(plays, sessions) : refreshing(plays))} />
          <AdminButton data-testid="marketing-play-create" onClick={() => setIsCreating(true)}>
            <Plus />
            新建活动
          </AdminButton>
        </>
      }
    >
      <AdminQueryState query={plays}>
        {(all) => (
          <>
            <AdminToolbar className="text-muted justify-between text-xs">
              共 {all.length} 个活动
              <AdminBadge variant="success">
                已发布 {all.filter(({ status }) => status === 'published').length}
              </AdminBadge>
            </AdminToolbar>
            {current ? (
              <AdminDataTable table={table} isRowActive={({ id }) => id === current.id} />
            ) : (
              <AdminEmptyState title="暂无活动" description="创建一个活动后即可获得可分享链接。" />
            )}
            <div className="mt-2 grid items-start gap-6 lg:grid-cols-2">
              <CurrentPlayPanel play={current} />
              <PlaySessionsPanel query={sessions} />
            </div>
          </>
        )}
      </AdminQueryState>
      <AdminDialog isOpen={isCreating} onClose={closeForm} isDismissible={false} title="新建活动">
        <CreatePlayForm onCreated={showCreated} onCancel={closeForm} />
      </AdminDialog>
    </AdminPage>
  );
}
