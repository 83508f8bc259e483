import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { Button } from '#shell/ui/Button.tsx';

interface OverlayHeaderProps {
  title: ReactNode;
  titleTestId?: string;
  description?: ReactNode;
  closeLabel?: string;
  closeTestId?: string;
  /** Without it there is no close button. */
  onClose?: () => void;
  className?: string;
}

/** What an overlay is about, and the button that closes it. */
export const OverlayHeader = ({ title, titleTestId, description, className, ...close }: OverlayHeaderProps) => (
  <header className={mergeClassNames('flex items-start gap-3', className)}>
    <div className="min-w-0 flex-1">
      <h2 data-testid={titleTestId} className="text-lg wrap-anywhere">
        {title}
      </h2>
      {description && <p className="text-2sm text-muted mt-1">{description}</p>}
    </div>
    {close.onClose && (
      <Button
        variant="ghost"
        size="icon"
        aria-label={close.closeLabel ?? '关闭'}
        data-testid={close.closeTestId}
        onClick={close.onClose}
        className="-mt-1.5 -mr-2"
      >
        <X size={20} />
      </Button>
    )}
  </header>
);
