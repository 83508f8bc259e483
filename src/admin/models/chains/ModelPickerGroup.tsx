import { ChevronRight, Circle, CircleCheck } from 'lucide-react';
import { BadgeList } from '#admin/frame/widgets/BadgeList.tsx';
import type { ModelOption } from '#core/api/admin/modelProviders.ts';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { capabilityLabels } from '../modelFormats.ts';
import { buildRoutingConstraintLabels } from './subject.ts';

const CAPABILITY_LABELS = {
  imageGeneration: 'imageGeneration',
  vision: 'vision',
  toolCall: 'toolCall',
  reasoning: 'reasoning',
  speechToText: 'stt',
};
const MAX_CAPABILITY_KEYS = 4;

const row = 'hover:bg-raised flex w-full items-center gap-2 rounded-md p-2 text-left -outline-offset-2';

interface ModelPickerGroupProps {
  providerId: string;
  options: readonly ModelOption[];
  currentValue: string;
  isConfigured: boolean;
  isExpanded: boolean;
  onToggle: () => void;
  onSelect: (modelRef: string) => void;
}

export function ModelPickerGroup(props: ModelPickerGroupProps) {
  const { providerId, options, currentValue, isConfigured, isExpanded, onToggle, onSelect } = props;
  const texts = useI18n().admin.model_routing_meta;
  return (
    <div className={mergeClassNames('wrap-anywhere', !isConfigured && 'text-muted')}>
      <button
        type="button"
        aria-expanded={isExpanded}
        data-testid={`admin-routing-provider-${providerId}`}
        onClick={onToggle}
        className={row}
      >
        <ChevronRight className={mergeClassNames('text-muted size-4 shrink-0', isExpanded && 'rotate-90')} />
        {isConfigured ? (
          <CircleCheck className="text-success size-4 shrink-0" />
        ) : (
          <Circle className="size-4 shrink-0" />
        )}
        <span className="min-w-0 flex-1 font-medium">
          {providerId} {!isConfigured && <span className="font-normal">({texts.not_configured})</span>}
        </span>
        <span className="text-muted shrink-0">
          {options.length} {texts.models}
        </span>
      </button>
      {isExpanded && (
        <div className="mb-2 pl-6">
          {options.map((option) => (
            <Option key={option.id} option={option} isCurrent={option.id === currentValue} onSelect={onSelect} />
          ))}
        </div>
      )}
    </div>
  );
}

interface OptionProps {
  option: ModelOption;
  isCurrent: boolean;
  onSelect: (modelRef: string) => void;
}

function Option({ option, isCurrent, onSelect }: OptionProps) {
  const shortId = option.id.split('/').at(-1);
  const traits = buildRoutingConstraintLabels({ ...option, preferredModelTiers: option.tier ? [option.tier] : [] });
  return (
    <button
      type="button"
      aria-current={isCurrent}
      data-testid={`admin-routing-model-option-${option.provider}-${shortId}`}
      onClick={() => onSelect(option.id)}
      className={mergeClassNames(row, isCurrent && 'bg-accent-soft/60')}
    >
      <span className="min-w-0 flex-1 space-y-1">
        <span className="flex flex-wrap items-center gap-1.5 font-medium">
          {option.name}
          <BadgeList variant="accent" labels={capabilityLabels(option.capabilities, CAPABILITY_LABELS)} />
        </span>
        <BadgeList labels={[...option.capabilityKeys.slice(0, MAX_CAPABILITY_KEYS), ...traits]} />
      </span>
      <span className="text-2xs text-muted max-w-1/3 font-mono">{shortId}</span>
      {isCurrent && <CircleCheck className="text-accent size-4 shrink-0" />}
    </button>
  );
}
