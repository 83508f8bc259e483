import { ChevronLeft } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '#shell/ui/Button.tsx';

interface SheetHeaderProps {
  title: ReactNode;
  backLabel: string;
  backTestId?: string;
  onBack: () => void;
  /** Stands under the title and does not scroll. */
  children?: ReactNode;
}

/** The top of a sheet that takes the whole screen of a phone. */
export const SheetHeader = ({ title, backLabel, backTestId, onBack, children }: SheetHeaderProps) => (
  <header className="page-chrome shrink-0 px-4 pt-(--page-safe-top) pb-3">
    <div className="relative flex min-h-11 items-center">
      <Button
        variant="ghost"
        size="icon"
        aria-label={backLabel}
        data-testid={backTestId}
        onClick={onBack}
        className="text-foreground -ml-2"
      >
        <ChevronLeft size={24} />
      </Button>
      <h2 className="pointer-events-none absolute inset-x-12 truncate text-center text-base">{title}</h2>
    </div>
    {children}
  </header>
);
