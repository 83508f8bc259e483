import { ChevronRight, Circle, CircleCheck, Lock } from 'lucide-react';
import type { ModelPackage } from '#core/api/apiConfig.ts';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { useModelPackagesCopy } from './modelTexts.ts';

interface ModelPackageOptionProps {
  modelPackage: ModelPackage;
  targetKey: string;
  isSelected: boolean;
  isBusy: boolean;
  onSelect: () => void;
}

export function ModelPackageOption({ modelPackage, targetKey, isSelected, isBusy, onSelect }: ModelPackageOptionProps) {
  const texts = useModelPackagesCopy();
  const { slug, name, description, isDefault, vipRequired, locked, priceLabel, items } = modelPackage;
  const item = items.find(({ executionTargetKey }) => executionTargetKey === targetKey);
  return (
    <button
      type="button"
      data-testid={`api-model-package-${targetKey}-${slug}`}
      aria-pressed={isSelected}
      disabled={locked || !item || isSelected || isBusy}
      onClick={onSelect}
      className={mergeClassNames(
        'flex w-full items-start gap-3 rounded-xl border p-3 text-left transition-colors disabled:cursor-not-allowed',
        isSelected ? 'border-accent bg-accent-soft' : 'enabled:hover:bg-raised/60 disabled:opacity-50',
      )}
    >
      {isSelected ? (
        <CircleCheck className="text-accent size-5 shrink-0" />
      ) : (
        <Circle className="text-faint size-5 shrink-0" />
      )}
      <span className="min-w-0 flex-1 space-y-1">
        <span className="flex flex-wrap items-center gap-x-2 text-sm font-medium">
          {name}
          {isDefault && <span className="tag tag-soft tag-sm tag-info">{texts.defaultBadge}</span>}
          {vipRequired && <span className="tag tag-soft tag-sm tag-warning">{texts.vipBadge}</span>}
        </span>
        {description && <span className="text-muted block text-xs">{description}</span>}
        <span className="text-muted flex flex-wrap items-center gap-x-1 text-xs">
          {priceLabel ?? '-'}
          <ChevronRight size={12} className="text-faint" />
          {item ? `${item.providerName} / ${item.modelName}` : texts.noModel}
        </span>
      </span>
      {locked && <Lock className="text-muted size-4 shrink-0" />}
    </button>
  );
}
