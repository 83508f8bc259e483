import { useMemo, useState } from 'react';
import { useParams } from 'react-router';
import { AdminDataTable } from '#admin/frame/widgets/AdminDataTable.tsx';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminLoadError } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminStatCard, AdminStatGrid } from '#admin/frame/widgets/AdminStatCard.tsx';
import { AdminLoadingState } from '#admin/frame/widgets/AdminStates.tsx';
import { AdminToolbar } from '#admin/frame/widgets/AdminToolbar.tsx';
import { RefreshButton } from '#admin/frame/widgets/RefreshButton.tsx';
import { useAdminTable } from '#admin/frame/widgets/useAdminTable.ts';
import type { FetchModelsResult } from '#core/api/admin/modelProviders.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { type CatalogFilter, filterCatalogModels } from '../modelFilters.ts';
import { useAdminProviderInstances } from '../modelQueries.ts';
import {
  useAdminProviderInstance,
  useAdminProviderInstanceModels,
  useFetchAdminProviderInstanceModels,
} from '../providers/providerQueries.ts';
import { ResultBanner } from '../ResultBanner.tsx';
import { CatalogFilterPanel } from './CatalogFilterPanel.tsx';
import { MODEL_SOURCES, SourceBadge } from './sources.tsx';
import { useCatalogColumns } from './useCatalogColumns.tsx';

const NO_FILTER: CatalogFilter = {
  search: '',
  source: 'all',
  status: 'all',
  inputModality: 'all',
  outputModality: 'all',
};

export function ModelCatalog() {
  const { instanceId = '' } = useParams();
  return <InstanceCatalog key={instanceId} instanceId={instanceId} />;
}

function InstanceCatalog({ instanceId }: { instanceId: string }) {
  const { model_catalog: title, model_catalog_meta: texts } = useI18n().admin;
  const instance = useAdminProviderInstance(instanceId);
  const models = useAdminProviderInstanceModels(instanceId);
  const providers = useAdminProviderInstances();
  const fetchModels = useFetchAdminProviderInstanceModels();
  const [filter, setFilter] = useState(NO_FILTER);
  const visible = useMemo(() => filterCatalogModels(models.data ?? [], filter), [models.data, filter]);
  const table = useAdminTable({ data: visible, columns: useCatalogColumns() });

  const refetch = () => Promise.all([instance.refetch(), models.refetch()]);
  const error = (instance.isError || models.isError) && (
    <AdminLoadError query={{ error: null, refetch }} errorText="加载模型列表失败" />
  );
  if (!instance.data || !models.data) return error || <AdminLoadingState />;

  const provider = providers.data?.find(({ instances }) => instances.some(({ id }) => id === instanceId))?.provider;
  const instanceName = instance.data.name || texts.unknown_instance;
  const enabledCount = models.data.filter(({ enabled }) => enabled).length;
  return (
    <AdminPage
      testId="admin-model-catalog"
      title={title}
      description={provider ? `${provider.name} · ${instanceName}` : instanceName}
      actions={
        <RefreshButton
          data-testid="admin-model-catalog-refresh"
          isFetching={fetchModels.isPending}
          disabled={fetchModels.isPending}
          onClick={() => fetchModels.mutate(instanceId)}
        >
          {texts.refresh_from_api}
        </RefreshButton>
      }
    >
      {error}
      <AdminStatGrid className="grid-cols-3">
        <AdminStatCard
          testId="admin-model-catalog-summary-total"
          title={texts.total_models}
          value={models.data.length}
        />
        <AdminStatCard testId="admin-model-catalog-summary-enabled" title={texts.enabled_models} value={enabledCount} />
        <AdminStatCard
          testId="admin-model-catalog-summary-visible"
          title={texts.visible_models}
          value={visible.length}
        />
      </AdminStatGrid>
      {fetchModels.data && <FetchResultBanner result={fetchModels.data} />}
      <CatalogFilterPanel
        models={models.data}
        visibleCount={visible.length}
        filter={filter}
        onChange={(changes) => setFilter({ ...filter, ...changes })}
      />
      <AdminDataTable table={table} />
      <AdminToolbar className="text-muted text-xs">
        {texts.source_types}:
        {MODEL_SOURCES.map(({ value }) => (
          <SourceBadge key={value} source={value} />
        ))}
      </AdminToolbar>
    </AdminPage>
  );
}

function FetchResultBanner({ result: { success, modelCount, error } }: { result: FetchModelsResult }) {
  const texts = useI18n().admin.model_catalog_meta;
  const message = success
    ? texts.fetch_success.replace(':count', String(modelCount))
    : texts.fetch_error.replace(':error', () => error || texts.unknown);
  return <ResultBanner isSuccess={success} message={message} />;
}
