import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '#shell/ui/Button.tsx';

interface PanelHeaderProps {
  title: ReactNode;
  titleTestId?: string;
  /** One muted line under the title. */
  caption?: ReactNode;
  closeLabel?: string;
  closeTestId?: string;
  onClose: () => void;
  /** Stands below and does not scroll. */
  children?: ReactNode;
}

/** The top of a panel at the side, or of the page that takes its place on a phone. */
export const PanelHeader = ({ title, caption, onClose, children, ...props }: PanelHeaderProps) => (
  <header className="shrink-0 border-b px-5 pt-(--page-safe-top) pb-3 md:pt-4">
    <div className="flex min-h-11 items-center gap-3">
      <div className="min-w-0 flex-1">
        <h2 data-testid={props.titleTestId} className="truncate text-base">
          {title}
        </h2>
        {caption && <p className="text-muted truncate text-xs">{caption}</p>}
      </div>
      <Button
        variant="ghost"
        size="icon"
        aria-label={props.closeLabel ?? '关闭'}
        data-testid={props.closeTestId}
        onClick={onClose}
        className="-mr-2"
      >
        <X size={20} />
      </Button>
    </div>
    {children}
  </header>
);
