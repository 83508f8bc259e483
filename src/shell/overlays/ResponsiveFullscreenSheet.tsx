import { mergeClassNames } from '#core/lib/classNames.ts';
import { useIsDesktop } from '#shell/navigation/layoutMode.tsx';
import type { ResponsiveDialogProps } from './ResponsiveDialog.tsx';
import { Surface } from './Surface.tsx';

interface ResponsiveFullscreenSheetProps extends ResponsiveDialogProps {
  /** On a desktop the content takes the whole viewport instead of standing in its middle. */
  desktopFullBleed?: boolean;
  /** On a phone the tab bar stays in view and in use. */
  mobileAvoidTabBar?: boolean;
}

/** A page of its own on a phone, a card in the middle of a desktop. */
export function ResponsiveFullscreenSheet({
  onClose,
  mobileClassName,
  desktopClassName,
  showBackdrop = true,
  desktopFullBleed = false,
  mobileAvoidTabBar = false,
  ...props
}: ResponsiveFullscreenSheetProps) {
  const isDesktop = useIsDesktop();
  const backdrop = showBackdrop
    ? ({ backdrop: 'dim', onClose } as const)
    : ({ backdrop: 'clear', onBack: onClose } as const);
  if (isDesktop) {
    return (
      <Surface
        {...props}
        {...backdrop}
        kind={desktopFullBleed ? 'fullBleed' : 'fullscreenDialog'}
        className={mergeClassNames(!desktopFullBleed && 'admin-modal', desktopClassName)}
      />
    );
  }
  return (
    <Surface
      {...props}
      {...backdrop}
      kind="fullscreenSheet"
      keepReachable={mobileAvoidTabBar ? '[data-testid="mobile-tab-bar"]' : undefined}
      className={mergeClassNames('bg-page', mobileAvoidTabBar && 'bottom-(--mobile-tab-bar-height)', mobileClassName)}
    />
  );
}
