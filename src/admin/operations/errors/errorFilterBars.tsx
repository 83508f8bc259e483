import type { ListFilters } from '#admin/frame/data/useListFilters.ts';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminField, AdminTextField } from '#admin/frame/widgets/AdminField.tsx';
import { AdminSelect } from '#admin/frame/widgets/AdminSelect.tsx';
import { AdminToolbar } from '#admin/frame/widgets/AdminToolbar.tsx';
import { APP_ERROR_SOURCE_OPTIONS, LLM_ERROR_CATEGORIES } from './errorLabels.tsx';
import type { AppErrorFilters, LlmErrorFilters } from './errorQueries.ts';

const FIELD = 'w-40 max-sm:grow';

const ClearButton = ({ testId, onClick }: { testId: string; onClick: () => void }) => (
  <AdminButton variant="ghost" data-testid={testId} onClick={onClick}>
    清除筛选
  </AdminButton>
);

/** A category and an error code exclude each other. */
export const LlmErrorFilterBar = ({ filters, setFilters, isFiltered, reset }: ListFilters<LlmErrorFilters>) => (
  <AdminToolbar className="items-end">
    <AdminField label="分类" className={FIELD}>
      <AdminSelect
        testId="em-llm-category-filter"
        aria-label="按 LLM 错误分类筛选"
        value={filters.category}
        options={LLM_ERROR_CATEGORIES.optionsWithAll('全部')}
        onValueChange={(category) => setFilters({ category, errorCode: '' })}
      />
    </AdminField>
    <AdminTextField
      label="模型 ID"
      testId="em-llm-model-filter"
      placeholder="deepseek-chat"
      value={filters.modelId}
      onValueChange={(modelId) => setFilters({ modelId })}
      className={FIELD}
    />
    <AdminTextField
      label="错误码"
      testId="em-llm-errorcode-filter"
      placeholder="AGENT_LLM_..."
      value={filters.errorCode}
      onValueChange={(errorCode) => setFilters(errorCode ? { errorCode, category: '' } : { errorCode })}
      className={FIELD}
      controlClassName="font-mono"
    />
    <AdminTextField
      label="Agent 名称"
      testId="em-llm-agent-filter"
      placeholder="conversation"
      value={filters.agentName}
      onValueChange={(agentName) => setFilters({ agentName })}
      className={FIELD}
    />
    {isFiltered && <ClearButton testId="em-llm-clear-filters" onClick={reset} />}
  </AdminToolbar>
);

export const AppErrorFilterBar = ({ filters, setFilters, isFiltered, reset }: ListFilters<AppErrorFilters>) => (
  <AdminToolbar className="items-end">
    <AdminField label="来源" className={FIELD}>
      <AdminSelect
        testId="em-app-source-filter"
        aria-label="按系统错误来源筛选"
        value={filters.source}
        options={APP_ERROR_SOURCE_OPTIONS}
        onValueChange={(source) => setFilters({ source })}
      />
    </AdminField>
    <AdminTextField
      label="错误码"
      testId="em-app-errorcode-filter"
      placeholder="INTERNAL_ERROR"
      value={filters.errorCode}
      onValueChange={(errorCode) => setFilters({ errorCode })}
      className={FIELD}
      controlClassName="font-mono"
    />
    {isFiltered && <ClearButton testId="em-app-clear-filters" onClick={reset} />}
  </AdminToolbar>
);
