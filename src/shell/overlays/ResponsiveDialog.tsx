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

/** How a dialog stands on a phone: at the bottom, and clear of the tab bar. */
export function useBottomSheet(showBackdrop: boolean, className?: string) {
  const isPrimary = resolveRouteMeta(useLocation().pathname).kind === 'primary';
  const isAboveTabBar = useLayoutModeContext() === 'mobile' && isPrimary;
  return {
    kind: 'bottomSheet',
    backdrop: showBackdrop ? 'dim' : 'none',
    className: mergeClassNames(
      'admin-modal',
      isAboveTabBar && 'bottom-[calc(env(safe-area-inset-bottom,0px)+76px)]',
      className,
    ),
  } satisfies Partial<SurfaceProps>;
}

/**
 * A bare card in the middle of a desktop, a sheet at the bottom of a phone, for content with a layout of its own.
 * `FormDialog` and `Dialog` bring heading and padding.
 */
export function ResponsiveDialog({
  mobileClassName,
  desktopClassName,
  showBackdrop = true,
  ...props
}: ResponsiveDialogProps) {
  const isDesktop = useIsDesktop();
  const bottomSheet = useBottomSheet(showBackdrop, mobileClassName);
  if (!isDesktop) return <Surface {...props} {...bottomSheet} />;
  return (
    <Surface
      {...props}
      kind="dialog"
      backdrop={showBackdrop ? 'dim' : 'clear'}
      className={mergeClassNames('admin-modal w-full max-w-96', desktopClassName)}
    />
  );
}
