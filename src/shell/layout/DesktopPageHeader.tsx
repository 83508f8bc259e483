import { ChevronLeft } from 'lucide-react';
import type { ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { useLayoutModeContext } from '#shell/navigation/layoutMode.tsx';
import { Button } from '#shell/ui/Button.tsx';

interface DesktopPageHeaderProps {
  title: string;
  onBack?: () => void;
  rightAction?: ReactNode;
  className?: string;
}

/** The band above a page that has no header of its own on a desktop. */
export function DesktopPageHeader({ title, onBack, rightAction, className }: DesktopPageHeaderProps) {
  if (useLayoutModeContext() !== 'desktop') return null;
  return (
    <header
      data-testid="desktop-header"
      className={mergeClassNames('page-chrome sticky top-0 z-10 flex h-16 shrink-0 items-center gap-2 px-6', className)}
    >
      {onBack && (
        <Button
          variant="ghost"
          size="icon"
          aria-label="返回上一页"
          data-testid="desktop-header-back"
          onClick={onBack}
          className="text-foreground hover:bg-raised -ml-2"
        >
          <ChevronLeft size={20} />
        </Button>
      )}
      <h1 data-testid="desktop-header-title" className="min-w-0 flex-1 truncate text-base">
        {title}
      </h1>
      {rightAction}
    </header>
  );
}
