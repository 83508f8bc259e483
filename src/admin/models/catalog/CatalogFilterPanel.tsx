import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import { AdminSelect } from '#admin/frame/widgets/AdminSelect.tsx';
import { AdminToolbar, AdminToolbarSearch } from '#admin/frame/widgets/AdminToolbar.tsx';
import { BadgeList } from '#admin/frame/widgets/BadgeList.tsx';
import type { ProviderModel } from '#core/api/admin/modelProviders.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { modalityOptions } from '../modelControls.tsx';
import { type CatalogFilter, collectCatalogModalities } from '../modelFilters.ts';
import { MODEL_SOURCES } from './sources.tsx';

interface CatalogFilterPanelProps {
  models: readonly ProviderModel[];
  visibleCount: number;
  filter: CatalogFilter;
  onChange: (changes: Partial<CatalogFilter>) => void;
}

export function CatalogFilterPanel({ models, visibleCount, filter, onChange }: CatalogFilterPanelProps) {
  const texts = useI18n().admin.model_catalog_meta;
  const offered = collectCatalogModalities(models);
  const chosenModalities = [
    ...(filter.inputModality === 'all' ? [] : [`输入:${filter.inputModality}`]),
    ...(filter.outputModality === 'all' ? [] : [`输出:${filter.outputModality}`]),
  ];
  return (
    <AdminPanel
      title="模型筛选"
      description="按来源、状态、输入模态和输出模态快速收敛模型目录。"
      actions={
        <AdminBadge>
          当前显示 {visibleCount} / {models.length}
        </AdminBadge>
      }
    >
      <AdminToolbar>
        <AdminToolbarSearch
          testId="admin-model-catalog-search"
          placeholder={texts.search_placeholder}
          value={filter.search}
          onChange={(search) => onChange({ search })}
        />
        <AdminSelect
          testId="admin-model-catalog-filter-source"
          aria-label={texts.filter_source}
          value={filter.source}
          options={[
            { value: 'all', label: texts.all_sources },
            ...MODEL_SOURCES.map(({ value, textKey }) => ({ value, label: texts[textKey] })),
          ]}
          onValueChange={(source) => onChange({ source })}
        />
        <AdminSelect<CatalogFilter['status']>
          testId="admin-model-catalog-filter-status"
          aria-label={texts.filter_status}
          value={filter.status}
          options={[
            { value: 'all', label: texts.all_statuses },
            { value: 'enabled', label: texts.enabled },
            { value: 'disabled', label: texts.disabled },
          ]}
          onValueChange={(status) => onChange({ status })}
        />
        <AdminSelect
          testId="admin-model-catalog-filter-input"
          aria-label="输入模态"
          value={filter.inputModality}
          options={modalityOptions('全部输入', offered.inputModalities)}
          onValueChange={(inputModality) => onChange({ inputModality })}
        />
        <AdminSelect
          testId="admin-model-catalog-filter-output"
          aria-label="输出模态"
          value={filter.outputModality}
          options={modalityOptions('全部输出', offered.outputModalities)}
          onValueChange={(outputModality) => onChange({ outputModality })}
        />
      </AdminToolbar>
      <BadgeList labels={chosenModalities} />
    </AdminPanel>
  );
}
