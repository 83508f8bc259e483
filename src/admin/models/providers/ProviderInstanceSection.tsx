import { Zap } from 'lucide-react';
import { formatCount } from '#admin/frame/formats.ts';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminDataTable } from '#admin/frame/widgets/AdminDataTable.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import { AdminErrorState } from '#admin/frame/widgets/AdminStates.tsx';
import { BadgeList } from '#admin/frame/widgets/BadgeList.tsx';
import { TwoLines } from '#admin/frame/widgets/cells.tsx';
import { CopyButton } from '#admin/frame/widgets/CopyButton.tsx';
import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import { RefreshButton } from '#admin/frame/widgets/RefreshButton.tsx';
import { type AdminColumn, useAdminTable } from '#admin/frame/widgets/useAdminTable.ts';
import type { ProviderModel, ProviderOverviewInstance } from '#core/api/admin/modelProviders.ts';
import { EnabledBadge } from '../modelControls.tsx';
import { capabilityLabels, formatContextWindow, formatPricingSummary } from '../modelFormats.ts';
import type { useFetchAdminProviderInstanceModels, useSetAdminProviderModelEnabled } from './providerQueries.ts';

const instanceStatuses = labelTable({ active: ['active', 'success'], error: ['error', 'destructive'] });

const modelCapabilityLabels = ({ capabilities }: ProviderModel) =>
  capabilityLabels(capabilities, {
    toolCall: '工具',
    reasoning: '推理',
    vision: '视觉',
    imageGeneration: '生图',
    tts: '语音',
    speechToText: '识音',
    embeddings: '向量',
  });

const factColumns: AdminColumn<ProviderModel>[] = [
  {
    id: 'name',
    header: '模型名称',
    cell: (model) => <TwoLines first={model.modelName} second={model.tier ?? '未分类'} />,
  },
  {
    id: 'modelId',
    header: '模型 ID',
    cell: ({ modelId }) => (
      <span className="flex items-center">
        <code className="truncate">{modelId}</code>
        <CopyButton text={modelId} label="复制模型 ID" />
      </span>
    ),
  },
  {
    id: 'capabilities',
    header: '能力',
    cell: (model) => <BadgeList variant="accent" labels={modelCapabilityLabels(model)} empty="-" />,
  },
  { id: 'context', header: '上下文窗口', align: 'right', cell: formatContextWindow },
  { id: 'pricing', header: '定价', cell: formatPricingSummary },
  {
    id: 'usage',
    header: '已使用 tokens',
    align: 'right',
    cell: ({ usage }) => (
      <TwoLines first={formatCount(usage?.totalTokens)} second={`${formatCount(usage?.callCount)} 次`} />
    ),
  },
  {
    id: 'status',
    header: '状态',
    cell: ({ enabled }) => <EnabledBadge enabled={enabled} />,
  },
];

interface ProviderInstanceSectionProps {
  instance: ProviderOverviewInstance;
  /** The page's own two mutations: while one runs, the buttons of all instances wait. */
  fetchModels: ReturnType<typeof useFetchAdminProviderInstanceModels>;
  setEnabled: ReturnType<typeof useSetAdminProviderModelEnabled>;
  onAssign: (model: ProviderModel) => void;
}

export function ProviderInstanceSection({ instance, fetchModels, setEnabled, onAssign }: ProviderInstanceSectionProps) {
  const actions = (model: ProviderModel) => (
    <span className="flex justify-end gap-1">
      <AdminButton
        variant="secondary"
        size="xs"
        disabled={setEnabled.isPending}
        onClick={() => setEnabled.mutate({ id: model.id, enabled: !model.enabled })}
      >
        {model.enabled ? '停用' : '启用'}
      </AdminButton>
      <AdminButton variant="secondary" size="xs" onClick={() => onAssign(model)}>
        <Zap />
        供应场景
      </AdminButton>
    </span>
  );
  const table = useAdminTable({
    data: instance.models,
    columns: [...factColumns, { id: 'actions', header: '操作', align: 'right', cell: actions }],
  });
  const fetched = fetchModels.variables === instance.id ? fetchModels.data : undefined;

  return (
    <AdminPanel
      isBare
      title={instance.name}
      description={`priority ${instance.priority} · key ${instance.apiKeyMasked}`}
      testId={`system-provider-instance-${instance.id}`}
      className="px-4 pt-3"
      actions={
        <div className="flex items-center gap-2">
          <instanceStatuses.Badge value={instance.status} />
          <RefreshButton
            size="xs"
            isFetching={fetchModels.isPending}
            disabled={fetchModels.isPending}
            onClick={() => fetchModels.mutate(instance.id)}
          >
            获取模型
          </RefreshButton>
        </div>
      }
    >
      {fetched?.success === false && <AdminErrorState message={`获取模型失败：${fetched.error || '未知错误'}`} />}
      <AdminDataTable
        table={table}
        emptyText="尚未获取模型列表"
        className="-mx-4 rounded-none border-x-0 border-b-0 -outline-offset-2"
      />
    </AdminPanel>
  );
}
