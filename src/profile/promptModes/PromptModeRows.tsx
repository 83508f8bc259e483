import { Trash2 } from 'lucide-react';
import type { PromptMode, PromptModeBinding } from '#core/api/promptModes.ts';
import { Button } from '#shell/ui/Button.tsx';
import { ListRow } from '#shell/ui/ListRow.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { Switch } from '#shell/ui/Switch.tsx';
import { categoryLabel } from './categories.ts';

interface PromptModeBindingRowProps {
  binding: PromptModeBinding;
  onToggle: (enabled: boolean) => void;
  onRemove: () => void;
  isRemoving: boolean;
}

export function PromptModeBindingRow({ binding, onToggle, onRemove, isRemoving }: PromptModeBindingRowProps) {
  const { bindingId, modeName, modeCategory, estimatedTokens, overrideMode, enabled } = binding;
  const effect = overrideMode === 'replace' ? '替换' : '追加';
  return (
    <ListRow
      title={modeName}
      titleClassName="truncate"
      subtitle={`${categoryLabel(modeCategory)} · ${estimatedTokens} tokens · ${effect}`}
      trailing={
        <>
          <Switch
            aria-label={modeName}
            data-testid={`binding-toggle-${bindingId}`}
            checked={enabled}
            onCheckedChange={onToggle}
          />
          <Button
            variant="ghost"
            size="icon"
            aria-label={`移除 ${modeName}`}
            data-testid={`binding-remove-${bindingId}`}
            disabled={isRemoving}
            onClick={onRemove}
            className="-mx-2"
          >
            <Trash2 size={18} />
          </Button>
        </>
      }
    />
  );
}

interface AvailablePromptModeRowProps {
  mode: PromptMode;
  onInstall: () => void;
  isInstalling: boolean;
}

export const AvailablePromptModeRow = ({ mode, onInstall, isInstalling }: AvailablePromptModeRowProps) => (
  <div className="flex items-center gap-3 px-4 py-3">
    <div className="min-w-0 flex-1">
      <p className="text-md truncate">{mode.name}</p>
      <p className="text-muted truncate text-xs">
        {categoryLabel(mode.category)} · {mode.estimatedTokens} tokens
      </p>
      {mode.description && <p className="text-2sm text-muted mt-1 line-clamp-2 wrap-anywhere">{mode.description}</p>}
    </div>
    <Button
      variant="secondary"
      size="sm"
      aria-label={`安装 ${mode.name}`}
      data-testid={`install-mode-${mode.id}`}
      disabled={isInstalling}
      onClick={onInstall}
      className="min-w-14"
    >
      {isInstalling ? <Spinner /> : '安装'}
    </Button>
  </div>
);
