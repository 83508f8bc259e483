import { ArrowLeft } from 'lucide-react';
import { Link, useParams, useSearchParams } from 'react-router';
import { adminPaths } from '#admin/frame/adminPaths.ts';
import { useAdminUser } from '#admin/frame/entities/entityQueries.ts';
import { AdminBreadcrumb } from '#admin/frame/layout/AdminBreadcrumb.tsx';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminChoiceButtons } from '#admin/frame/widgets/AdminChoiceButtons.tsx';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminLoadError, AdminRefetchError } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminErrorState } from '#admin/frame/widgets/AdminStates.tsx';
import type { AdminUserDetailRecord } from '#core/api/admin/users.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { Skeleton } from '#shell/ui/Skeleton.tsx';
import { usePageNotice } from '#shell/ui/usePageNotice.tsx';
import { UserOverview } from './UserOverview.tsx';
import { UserSettings } from './UserSettings.tsx';

const NOTICE_MS = 2500;

export function AdminUserDetail() {
  const { admin } = useI18n();
  const { id = '' } = useParams();
  const query = useAdminUser(id);
  const { data: user, isError } = query;
  const title = user?.nickname ?? user?.email ?? admin.user_detail;
  return (
    <>
      <AdminBreadcrumb
        items={[
          { label: '管理后台', to: adminPaths.dashboard },
          { label: admin.users, to: adminPaths.users },
          { label: title },
        ]}
      />
      <AdminRefetchError query={query} />
      {user ? (
        <LoadedUser key={user.id} user={user} title={title} />
      ) : (
        <AdminPage testId="admin-user-detail" title={title} actions={isError && <BackLink />}>
          {isError ? (
            <AdminLoadError query={query} errorText={admin.loading_error} />
          ) : (
            <div className="rounded-lg border p-4">
              <Skeleton count={3} />
            </div>
          )}
        </AdminPage>
      )}
    </>
  );
}

const TABS = [
  { value: 'overview', label: '概览', testId: 'admin-user-detail-tab-overview' },
  { value: 'settings', label: '设置', testId: 'admin-user-detail-tab-settings' },
];

function LoadedUser({ user, title }: { user: AdminUserDetailRecord; title: string }) {
  const [params, setParams] = useSearchParams();
  const [notice, showNotice] = usePageNotice(NOTICE_MS, 'admin-user-detail-toast');
  const tab = params.get('tab') === 'settings' ? 'settings' : 'overview';
  return (
    <AdminPage
      testId="admin-user-detail"
      title={title}
      description="查看用户画像、活跃情况和资产明细，进入设置页处理权限、状态和会话。"
      actions={
        <>
          <AdminChoiceButtons
            label="页签"
            choices={TABS}
            value={tab}
            onChange={(chosen) => setParams(chosen === 'settings' ? { tab: chosen } : {})}
          />
          <BackLink />
        </>
      }
    >
      {notice}
      {user.status === 'SUSPENDED' && <AdminErrorState message="当前账号处于停用状态，登录与刷新会话都会被拦截。" />}
      {tab === 'settings' ? <UserSettings user={user} onNotice={showNotice} /> : <UserOverview user={user} />}
    </AdminPage>
  );
}

function BackLink() {
  const { admin } = useI18n();
  return (
    <AdminButton asChild variant="secondary">
      <Link to={adminPaths.users}>
        <ArrowLeft />
        {admin.back_to_users}
      </Link>
    </AdminButton>
  );
}
