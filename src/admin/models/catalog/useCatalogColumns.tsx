import { useMemo } from 'react';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { BadgeList } from '#admin/frame/widgets/BadgeList.tsx';
import type { AdminColumn } from '#admin/frame/widgets/useAdminTable.ts';
import type { ProviderModel } from '#core/api/admin/modelProviders.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import {
  capabilityLabels,
  formatContextWindow,
  formatPricingSummary,
  formatRateLimitSummary,
  NOT_FILLED_IN,
} from '../modelFormats.ts';
import { useSetAdminProviderModelEnabled } from '../providers/providerQueries.ts';
import { SourceBadge } from './sources.tsx';

const MAX_CAPABILITY_BADGES = 6;

function CapabilityBadges({ model }: { model: ProviderModel }) {
  const texts = useI18n().admin.model_catalog_meta;
  const labels = capabilityLabels(model.capabilities, {
    toolCall: texts.tools,
    reasoning: texts.reasoning,
    vision: texts.vision,
    tts: texts.tts,
    imageGeneration: texts.image_generation,
    videoGeneration: texts.video_generation,
    musicGeneration: texts.music_generation,
    embeddings: 'Embedding',
  });
  return <BadgeList variant="accent" labels={labels.slice(0, MAX_CAPABILITY_BADGES)} empty="-" />;
}

export function useCatalogColumns(): AdminColumn<ProviderModel>[] {
  const { columns, model_catalog_meta: texts } = useI18n().admin;
  const { mutate: setEnabled, isPending } = useSetAdminProviderModelEnabled();
  return useMemo(
    (): AdminColumn<ProviderModel>[] => [
      {
        id: 'name',
        header: columns.name,
        cell: ({ id, modelName, tier }) => (
          <div data-testid={`admin-model-row-${id}`}>
            <div className="mb-0.5 truncate">{modelName}</div>
            <AdminBadge>{tier ?? texts.unknown}</AdminBadge>
          </div>
        ),
      },
      { id: 'modelId', header: columns.model_id, cell: ({ modelId }) => <code>{modelId}</code> },
      { id: 'capabilities', header: columns.capabilities, cell: (model) => <CapabilityBadges model={model} /> },
      { id: 'context', header: columns.context_window, align: 'right', cell: formatContextWindow },
      { id: 'pricing', header: '定价', cell: (model) => formatPricingSummary(model) || NOT_FILLED_IN },
      { id: 'limits', header: '限流', className: 'min-w-32 whitespace-normal', cell: formatRateLimitSummary },
      { id: 'source', header: columns.source, cell: ({ source }) => <SourceBadge source={source} /> },
      {
        id: 'status',
        header: columns.status,
        cell: ({ enabled }) => (
          <AdminBadge variant={enabled ? 'success' : 'default'}>{enabled ? texts.enabled : texts.disabled}</AdminBadge>
        ),
      },
      {
        id: 'actions',
        header: '操作',
        align: 'right',
        cell: ({ id, enabled }) => (
          <AdminButton
            variant={enabled ? 'destructiveSoft' : 'secondary'}
            size="xs"
            data-testid={`admin-model-toggle-button-${id}`}
            disabled={isPending}
            onClick={() => setEnabled({ id, enabled: !enabled })}
          >
            <span hidden data-testid={`admin-model-toggle-${id}`} />
            {enabled ? '停用' : '启用'}
          </AdminButton>
        ),
      },
    ],
    [columns, texts, isPending, setEnabled],
  );
}
