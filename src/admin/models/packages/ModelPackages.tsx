import { Package, Plus } from 'lucide-react';
import { useMemo, useState } from 'react';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminDataTable } from '#admin/frame/widgets/AdminDataTable.tsx';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminLoadError } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminEmptyState, AdminLoadingState } from '#admin/frame/widgets/AdminStates.tsx';
import { RefreshButton, refreshing } from '#admin/frame/widgets/RefreshButton.tsx';
import { useAdminTable } from '#admin/frame/widgets/useAdminTable.ts';
import { useAdminModelOptions, useAdminModelScenes } from '../modelQueries.ts';
import { packageColumns } from './packageColumns.tsx';
import { PackageDrawer } from './PackageDrawer.tsx';
import { useAdminModelPackages } from './packageQueries.ts';

export function ModelPackages() {
  const packages = useAdminModelPackages();
  const scenes = useAdminModelScenes();
  const options = useAdminModelOptions();
  /** A new package has no id yet. */
  const [edited, setEdited] = useState<{ id?: string } | null>(null);

  const baseline = packages.data?.find(({ isDefault }) => isDefault);
  const columns = useMemo(() => packageColumns(baseline, (id) => setEdited({ id })), [baseline]);
  const table = useAdminTable({ data: packages.data, columns });

  const failed = [packages, scenes, options].filter(({ isError }) => isError);
  const refetch = () => failed.forEach((query) => void query.refetch());
  const error = failed.length > 0 && <AdminLoadError query={{ error: null, refetch }} errorText="模型套餐加载失败" />;
  if (!packages.data || !scenes.data || !options.data) return error || <AdminLoadingState />;

  return (
    <AdminPage
      testId="admin-model-packages"
      title="模型套餐"
      description="配置用户可直接选择的 agent 模型套餐。默认套餐对应当前官方默认模型，价格比例用于换算用户额度消耗。"
      actions={
        <>
          <RefreshButton {...refreshing(packages)} />
          <AdminButton data-testid="admin-model-package-create" onClick={() => setEdited({})}>
            <Plus />
            新增套餐
          </AdminButton>
        </>
      }
    >
      {error}
      {packages.data.length ? (
        <AdminDataTable table={table} rowTestId={({ slug }) => `admin-model-package-row-${slug}`} />
      ) : (
        <AdminEmptyState
          icon={<Package />}
          title="暂无模型套餐"
          description="新增默认套餐后，用户侧即可按 agent 场景选择。"
        />
      )}
      <PackageDrawer
        isOpen={edited !== null}
        record={packages.data.find(({ id }) => id === edited?.id)}
        baseline={baseline}
        scenes={scenes.data}
        modelOptions={options.data}
        onClose={() => setEdited(null)}
      />
    </AdminPage>
  );
}
