import { useLocation } from 'react-router';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { useIsDesktop, useLayoutModeContext } from '#shell/navigation/layoutMode.tsx';
import { resolveRouteMeta } from '#shell/navigation/routeRegistry.ts';
import { Surface, type SurfaceProps } from './Surface.tsx';

export interface ResponsiveDialogProps extends Omit<SurfaceProps, 'kind' | 'backdrop' | 'keepReachable' | 'className'> {
  mobileClassName?: string;
  desktopClassName?: string;
  showBackdrop?: boolean;
}

/**
 * A card in the middle of a desktop, a sheet at the bottom of a phone. The card is drawn here; the content brings its
 * padding and its heading.
 */
export function ResponsiveDialog({
  isOpen,
  onClose,
  mobileClassName,
  desktopClassName,
  showBackdrop = true,
  ...props
}: ResponsiveDialogProps) {
  const isDesktop = useIsDesktop();
  const isPrimary = resolveRouteMeta(useLocation().pathname).kind === 'primary';
  const isAboveTabBar = useLayoutModeContext() === 'mobile' && isPrimary;
  return (
    <>
      <Surface
        {...props}
        kind="dialog"
        isOpen={isOpen && isDesktop}
        onClose={onClose}
        backdrop={showBackdrop ? 'dim' : 'clear'}
        className={mergeClassNames('admin-modal w-full max-w-96', desktopClassName)}
      />
      <Surface
        {...props}
        kind="bottomSheet"
        isOpen={isOpen && !isDesktop}
        onClose={onClose}
        backdrop={showBackdrop ? 'dim' : 'none'}
        className={mergeClassNames(
          'admin-modal',
          isAboveTabBar && 'bottom-[calc(env(safe-area-inset-bottom,0px)+76px)]',
          mobileClassName,
        )}
      />
    </>
  );
}
