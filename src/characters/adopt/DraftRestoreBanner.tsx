import { X } from 'lucide-react';
import { Button } from '#shell/ui/Button.tsx';
import { getRestoreBannerCopy } from './draftCopy.ts';
import type { DraftPlace } from './draftKeeper.ts';

interface DraftRestoreBannerProps {
  visible: boolean;
  source: DraftPlace;
  lastSavedAt: number | null;
  onUndoRestore: () => void;
  onClose: () => void;
}

export function DraftRestoreBanner({ visible, source, lastSavedAt, onUndoRestore, onClose }: DraftRestoreBannerProps) {
  if (!visible) return null;
  return (
    <div
      data-testid="character-create-draft-banner"
      className="bg-accent-soft flex items-center rounded-xl py-1 pr-1 pl-4"
    >
      <p role="status" className="text-2sm min-w-0 flex-1">
        {getRestoreBannerCopy(source, lastSavedAt)}
      </p>
      <Button variant="link" size="sm" data-testid="character-create-draft-banner-undo" onClick={onUndoRestore}>
        撤销恢复
      </Button>
      <Button
        variant="ghost"
        size="icon"
        aria-label="关闭"
        data-testid="character-create-draft-banner-close"
        onClick={onClose}
      >
        <X size={16} />
      </Button>
    </div>
  );
}
