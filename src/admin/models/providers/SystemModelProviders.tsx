import { Server } from 'lucide-react';
import { useState } from 'react';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminLoadError } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminEmptyState, AdminLoadingState } from '#admin/frame/widgets/AdminStates.tsx';
import { RefreshButton, refreshing } from '#admin/frame/widgets/RefreshButton.tsx';
import { AssignSceneDrawer } from './AssignSceneDrawer.tsx';
import { ProviderInstanceSection } from './ProviderInstanceSection.tsx';
import {
  useAdminModelProvidersOverview,
  useFetchAdminProviderInstanceModels,
  useSetAdminProviderModelEnabled,
} from './providerQueries.ts';
import { SystemProviderCard } from './SystemProviderCard.tsx';

export function SystemModelProviders() {
  const overview = useAdminModelProvidersOverview();
  const fetchModels = useFetchAdminProviderInstanceModels();
  const setEnabled = useSetAdminProviderModelEnabled();
  const [assignedRef, setAssignedRef] = useState<string | null>(null);

  const error = overview.isError && <AdminLoadError query={overview} errorText="系统模型供应商加载失败" />;
  if (!overview.data) return error || <AdminLoadingState />;

  return (
    <AdminPage
      testId="admin-system-model-providers"
      title="系统模型供应商"
      description="系统级模型供应商、实例和模型目录统一管理。模型直接在供应商下展开，不再跳转到独立模型页面。"
      actions={<RefreshButton {...refreshing(overview)} />}
    >
      {error}
      {overview.data.map((group) => (
        <SystemProviderCard key={group.provider.id} group={group}>
          {group.instances.map((instance) => (
            <ProviderInstanceSection
              key={instance.id}
              instance={instance}
              fetchModels={fetchModels}
              setEnabled={setEnabled}
              onAssign={(model) => setAssignedRef(`${group.provider.id}/${model.modelId}`)}
            />
          ))}
        </SystemProviderCard>
      ))}
      {!overview.data.length && <AdminEmptyState icon={<Server />} title="暂无供应商" />}
      <AssignSceneDrawer modelRef={assignedRef} onClose={() => setAssignedRef(null)} />
    </AdminPage>
  );
}
