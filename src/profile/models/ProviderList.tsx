import { ChevronDown } from 'lucide-react';
import { ListRow } from '#shell/ui/ListRow.tsx';
import { PROVIDER_PRESET_GROUPS, type ProviderPreset } from './providerPresets.ts';

interface ProviderListProps {
  /** By their labels. */
  collapsedGroups: string[];
  onCollapsedGroupsChange: (labels: string[]) => void;
  onChoose: (preset: ProviderPreset) => void;
}

export function ProviderList({ collapsedGroups, onCollapsedGroupsChange, onChoose }: ProviderListProps) {
  return PROVIDER_PRESET_GROUPS.map(({ label, labelEn, providers }) => {
    const isCollapsed = collapsedGroups.includes(label);
    const toggle = () =>
      onCollapsedGroupsChange(
        isCollapsed ? collapsedGroups.filter((each) => each !== label) : [...collapsedGroups, label],
      );
    return (
      <div key={label} className="mt-2">
        <button
          type="button"
          aria-expanded={!isCollapsed}
          onClick={toggle}
          className="text-muted flex min-h-9 w-full items-center gap-1.5 text-xs font-medium"
        >
          <ChevronDown size={16} className={`transition-transform ${isCollapsed ? '-rotate-90' : ''}`} />
          {labelEn}
        </button>
        {!isCollapsed &&
          providers.map((preset) => (
            <ListRow
              key={preset.id}
              testId={`provider-select-${preset.id}`}
              title={preset.label}
              onClick={() => onChoose(preset)}
              className="min-h-11 rounded-lg pr-3 pl-5.5"
            />
          ))}
      </div>
    );
  });
}
