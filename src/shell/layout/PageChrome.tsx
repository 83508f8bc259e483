import type { ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { useIsDesktop } from '#shell/navigation/layoutMode.tsx';

const widths = { default: 'md:max-w-2xl', form: 'md:max-w-3xl', chat: 'md:max-w-4xl', full: '' };

export interface PageChromeProps {
  children: ReactNode;
  /** A second row under the first, tabs for instance. */
  bottom?: ReactNode;
  /** How wide the content may grow on a desktop. */
  width?: keyof typeof widths;
  showMobile?: boolean;
  showDesktop?: boolean;
  className?: string;
  containerClassName?: string;
}

/** The band that stays at the top of a page. */
export function PageChrome({
  children,
  bottom,
  width = 'default',
  showMobile = true,
  showDesktop = false,
  className,
  containerClassName,
}: PageChromeProps) {
  const isDesktop = useIsDesktop();
  if (isDesktop ? !showDesktop : !showMobile) return null;
  return (
    <header className={mergeClassNames('page-chrome sticky top-0 z-10 shrink-0', className)}>
      <div
        className={mergeClassNames(
          'mx-auto w-full px-4 pt-(--page-safe-top) pb-2 md:px-6 md:pt-4 md:pb-3',
          widths[width],
          containerClassName,
        )}
      >
        {children}
        {bottom && <div className="mt-3">{bottom}</div>}
      </div>
    </header>
  );
}
