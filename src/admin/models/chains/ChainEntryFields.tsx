import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminField } from '#admin/frame/widgets/AdminField.tsx';
import { AdminSelect } from '#admin/frame/widgets/AdminSelect.tsx';
import { REASONING_EFFORTS, REASONING_MODES, ROUTING_MODES } from '#core/api/admin/modelRouting.ts';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import type { ChainEntry } from './chain.ts';
import { DisabledRuleBadge } from './ChainList.tsx';

interface ChainEntryFieldsProps {
  entry: ChainEntry;
  index: number;
  onChange: (changes: Partial<ChainEntry>) => void;
  onPickModel: () => void;
}

export function ChainEntryFields({ entry, index, onChange, onPickModel }: ChainEntryFieldsProps) {
  const texts = useI18n().admin.model_routing_meta;
  return (
    <>
      <div className="flex min-w-0 grow basis-56 items-center gap-2">
        <AdminButton
          variant="secondary"
          data-testid={`admin-routing-model-select-${index}`}
          onClick={onPickModel}
          className={mergeClassNames(
            'min-w-0 flex-1 justify-start text-left font-normal whitespace-normal',
            entry.modelRef ? 'font-mono' : 'text-muted border-faint border-dashed bg-transparent',
          )}
        >
          {entry.modelRef || texts.select_model_placeholder}
        </AdminButton>
        {!entry.enabled && <DisabledRuleBadge />}
      </div>
      <AdminField label="Reasoning" className="w-36 max-sm:grow">
        <AdminSelect
          testId={`admin-routing-reasoning-mode-${index}`}
          value={entry.reasoningMode}
          options={REASONING_MODES.map((value) => ({ value, label: texts[`reasoning_${value}`] }))}
          onValueChange={(reasoningMode) =>
            onChange(reasoningMode === 'off' ? { reasoningMode, reasoningEffort: null } : { reasoningMode })
          }
        />
      </AdminField>
      <AdminField label="强度" className="w-32 max-sm:grow">
        <AdminSelect
          testId={`admin-routing-reasoning-effort-${index}`}
          value={entry.reasoningEffort ?? ''}
          disabled={entry.reasoningMode === 'off'}
          options={(['', ...REASONING_EFFORTS] as const).map((value) => ({
            value,
            label: texts[`effort_${value || 'default'}`],
          }))}
          onValueChange={(effort) => onChange({ reasoningEffort: effort || null })}
        />
      </AdminField>
      <AdminField label="路由" className="w-26">
        <AdminSelect
          testId={`admin-routing-mode-${index}`}
          value={entry.routingMode}
          options={ROUTING_MODES.map((value) => ({ value, label: texts[value] }))}
          onValueChange={(routingMode) => onChange({ routingMode })}
        />
      </AdminField>
    </>
  );
}
