import { mergeClassNames } from '#core/lib/classNames.ts';
import { useIsDesktop } from '#shell/navigation/layoutMode.tsx';
import { useBottomSheet, type ResponsiveDialogProps } from './ResponsiveDialog.tsx';
import { Surface } from './Surface.tsx';

type AnchorRect = Pick<DOMRect, 'left' | 'top' | 'width'>;

interface AnchoredPopoverProps extends ResponsiveDialogProps {
  /** Where the thing stands that the popover belongs to. */
  anchorRect?: AnchorRect | null;
  widthPx?: number;
  showArrow?: boolean;
}

const EDGE = 16;

/** Above the anchor's middle, inside the viewport; the arrow keeps pointing at the anchor. */
export function placePopover(anchor: AnchorRect | null | undefined, width: number, viewport: [number, number]) {
  const [viewportWidth, viewportHeight] = viewport;
  const centre = anchor ? anchor.left + anchor.width / 2 : viewportWidth / 2;
  const left = Math.max(EDGE, Math.min(centre - width / 2, viewportWidth - width - EDGE));
  const bottom = anchor ? Math.max(20, viewportHeight - anchor.top + 12) : 96;
  const arrowLeft = Math.max(20, Math.min(centre - left - 10, width - 36));
  return { left, bottom, arrowLeft };
}

/** A box with an arrow above the thing it belongs to; on a phone a sheet at the bottom. */
export function AnchoredPopover({
  anchorRect,
  widthPx = 360,
  showArrow = true,
  mobileClassName,
  desktopClassName,
  showBackdrop = true,
  children,
  ...props
}: AnchoredPopoverProps) {
  const isDesktop = useIsDesktop();
  const bottomSheet = useBottomSheet(showBackdrop, mobileClassName);
  const { arrowLeft, ...place } = placePopover(anchorRect, widthPx, [window.innerWidth, window.innerHeight]);
  const popover = {
    kind: 'popover',
    backdrop: showBackdrop ? 'dim' : 'none',
    className: mergeClassNames('bg-floating rounded-2xl border shadow-md', desktopClassName),
    style: { ...place, width: widthPx },
  } as const;
  return (
    <Surface
      // Most have no button to close them: without this a keyboard would be caught inside.
      onPageKeyDown={(event) => event.key === 'Escape' && props.onClose?.()}
      {...props}
      {...(isDesktop ? popover : bottomSheet)}
    >
      {children}
      {isDesktop && showArrow && (
        <span
          aria-hidden="true"
          className="bg-floating absolute -bottom-2 size-4 rotate-45 border-r border-b"
          style={{ left: arrowLeft }}
        />
      )}
    </Surface>
  );
}
