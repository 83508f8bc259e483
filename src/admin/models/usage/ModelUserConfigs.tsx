import { Users } from 'lucide-react';
import { useCallback, useMemo, useState } from 'react';
import { formatCount } from '#admin/frame/formats.ts';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminChoiceButtons } from '#admin/frame/widgets/AdminChoiceButtons.tsx';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminSideDrawer } from '#admin/frame/widgets/AdminSideDrawer.tsx';
import { AdminStatCard, AdminStatGrid } from '#admin/frame/widgets/AdminStatCard.tsx';
import { AdminEmptyState } from '#admin/frame/widgets/AdminStates.tsx';
import { TwoLines } from '#admin/frame/widgets/cells.tsx';
import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import { RefreshButton, refreshing } from '#admin/frame/widgets/RefreshButton.tsx';
import type { AdminColumn } from '#admin/frame/widgets/useAdminTable.ts';
import type { UserModelConfigAnalytics, UserModelConfigSummary } from '#core/api/admin/usage.ts';
import { PeriodSelect } from '../modelControls.tsx';
import { useAdminModelScenes } from '../modelQueries.ts';
import { figureColumn, FigureTable, totalOf } from './figures.tsx';
import { useAdminModelUserConfigAnalytics } from './usageQueries.ts';
import { UserModelConfigDetails } from './UserModelConfigDetails.tsx';

type RowOf<List extends keyof UserModelConfigAnalytics> = UserModelConfigAnalytics[List][number];

const FAILURE = '用户模型配置统计加载失败';

const tabs = labelTable({ users: '按用户', providers: '自定义供应商', packages: '套餐使用', scenes: '场景来源' });
const sources = labelTable({
  package: '套餐',
  legacy_user_default: '用户自定义默认',
  legacy_character: '角色自定义',
  admin_default: '系统默认',
  fallback: '兜底',
  unknown: '未知',
});

const providerColumns: AdminColumn<RowOf<'customProviders'>>[] = [
  {
    id: 'provider',
    header: '供应商',
    cell: (row) => <TwoLines first={row.providerName ?? row.providerId} second={row.providerId} />,
  },
  figureColumn('用户数', (row) => formatCount(row.userCount)),
  figureColumn('配置数', (row) => formatCount(row.configCount)),
];

const packageColumns: AdminColumn<RowOf<'packages'>>[] = [
  { id: 'package', header: '套餐', cell: (row) => <TwoLines first={row.packageName} second={row.packageId} /> },
  figureColumn('用户数', (row) => formatCount(row.userCount)),
  figureColumn('选择数', (row) => formatCount(row.selectionCount)),
  figureColumn('Tokens', (row) => formatCount(row.totalTokens)),
];

const userColumns = (onOpen: (user: UserModelConfigSummary) => void): AdminColumn<UserModelConfigSummary>[] => [
  { id: 'user', header: '用户', cell: (row) => <TwoLines first={row.userLabel} second={row.userId} /> },
  figureColumn('自定义供应商', (row) => formatCount(row.customProviderCount), 'sm'),
  figureColumn('套餐选择', (row) => formatCount(row.selectedPackageCount), 'sm'),
  figureColumn('调用总次数', (row) => formatCount(row.callCount)),
  figureColumn('Tokens', (row) => formatCount(row.totalTokens)),
  figureColumn('操作', (row) => (
    <AdminButton variant="secondary" size="xs" onClick={() => onOpen(row)}>
      查看
    </AdminButton>
  )),
];

const sceneColumns = (sceneName: (key: string) => string): AdminColumn<RowOf<'scenes'>>[] => [
  {
    id: 'scene',
    header: '调用场景',
    cell: ({ executionTargetKey: key }) => <TwoLines first={sceneName(key)} second={key} />,
  },
  { id: 'source', header: '来源', cell: ({ source }) => <sources.Badge value={source} /> },
  figureColumn('调用次数', (row) => formatCount(row.callCount)),
  figureColumn('Tokens', (row) => formatCount(row.totalTokens)),
];

const noUsers = (
  <AdminEmptyState
    icon={<Users />}
    title="暂无用户模型配置"
    description="用户配置自定义供应商或选择套餐后会出现在这里。"
  />
);

export function ModelUserConfigs() {
  const [days, setDays] = useState(30);
  const [tab, setTab] = useState<(typeof tabs.options)[number]['value']>('users');
  const [shownUser, setShownUser] = useState<UserModelConfigSummary | null>(null);
  const analytics = useAdminModelUserConfigAnalytics(days);
  const scenes = useAdminModelScenes(days);
  const sceneName = useCallback(
    (key: string) => scenes.data?.find((scene) => scene.key === key)?.name ?? key,
    [scenes.data],
  );
  const columns = useMemo(() => ({ users: userColumns(setShownUser), scenes: sceneColumns(sceneName) }), [sceneName]);

  const content = ({ users, customProviders, packages, scenes: sceneRows }: UserModelConfigAnalytics) => (
    <>
      <AdminStatGrid>
        <AdminStatCard title="配置用户" value={formatCount(users.length)} />
        <AdminStatCard title="自定义供应商" value={formatCount(customProviders.length)} />
        <AdminStatCard title="套餐选择人数" value={formatCount(totalOf(packages, (row) => row.userCount))} />
        <AdminStatCard title="Tokens" value={formatCount(totalOf(users, (row) => row.totalTokens))} />
      </AdminStatGrid>
      <AdminChoiceButtons
        label="统计角度"
        choices={tabs.options}
        value={tab}
        onChange={setTab}
        className="self-start"
      />
      {tab === 'users' && (users.length ? <FigureTable rows={users} columns={columns.users} /> : noUsers)}
      {tab === 'providers' && <FigureTable rows={customProviders} columns={providerColumns} />}
      {tab === 'packages' && <FigureTable rows={packages} columns={packageColumns} />}
      {tab === 'scenes' && <FigureTable rows={sceneRows} columns={columns.scenes} />}
    </>
  );

  return (
    <AdminPage
      testId="admin-model-user-configs"
      title="用户模型配置"
      description="从用户、自定义供应商、套餐选择和调用来源多个角度查看使用情况与用量。"
      actions={
        <>
          <PeriodSelect days={days} onChange={setDays} />
          <RefreshButton {...refreshing(analytics)} />
        </>
      }
    >
      <AdminQueryState query={scenes} errorText={FAILURE}>
        {() => (
          <AdminQueryState query={analytics} errorText={FAILURE}>
            {content}
          </AdminQueryState>
        )}
      </AdminQueryState>
      <AdminSideDrawer
        isOpen={shownUser !== null}
        onClose={() => setShownUser(null)}
        title={shownUser?.userLabel ?? '用户模型配置'}
        width="min(620px, 100%)"
        testId="admin-model-user-config-drawer"
      >
        {shownUser && <UserModelConfigDetails user={shownUser} sceneName={sceneName} />}
      </AdminSideDrawer>
    </AdminPage>
  );
}
