import { memo, useId, useLayoutEffect, useRef, type ComponentProps, type ReactNode } from 'react';
import { createPortal } from 'react-dom';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { usePageIsActive } from '#shell/navigation/pageActivity.ts';
import { OverlayBackdrop } from './OverlayBackdrop.tsx';
import { useOverlay } from './useOverlay.ts';
import { useOpeningCount, usePresence } from './usePresence.ts';

const layer = 'fixed inset-0 flex items-center justify-center p-4';
const centred = `${layer} pointer-events-none`;
const card = 'pointer-events-auto max-h-full max-w-full overflow-y-auto overscroll-contain';
const rise =
  'starting:translate-y-3 starting:scale-96 starting:opacity-0 data-leaving:translate-y-2.5 data-leaving:scale-97 data-leaving:opacity-0';

interface Kind {
  ms: number;
  /** Holds the surface in the middle and lets the clicks beside it through to the backdrop. */
  frame?: string;
  surface: string;
  backdrop?: string;
}

/** Where each kind of surface stands, how it comes and goes, and how long that takes. */
const kinds = {
  dialog: { ms: 180, frame: `${centred} z-50`, surface: `${card} ${rise}` },
  modal: { ms: 180, frame: `${centred} z-50`, surface: `${card} ${rise}`, backdrop: 'z-50' },
  notice: { ms: 180, frame: `${layer} z-9999`, surface: `${card} ${rise}`, backdrop: 'z-9999 bg-black/40' },
  bottomSheet: {
    ms: 180,
    surface: `fixed inset-x-4 bottom-[calc(env(safe-area-inset-bottom,0px)+16px)] z-50 max-h-[calc(100dvh-96px)] overflow-y-auto overscroll-contain ${rise}`,
  },
  popover: {
    ms: 160,
    // What a popover is about stays in plain view.
    backdrop: 'bg-overlay/15',
    surface:
      'fixed z-50 starting:translate-y-2 starting:scale-97 starting:opacity-0 data-leaving:translate-y-2 data-leaving:scale-98 data-leaving:opacity-0',
  },
  fullscreenDialog: { ms: 200, frame: `${centred} z-50`, surface: `${card} ${rise}` },
  fullBleed: { ms: 200, surface: `fixed top-0 left-0 z-50 ${rise}` },
  fullscreenSheet: {
    ms: 200,
    surface:
      'fixed inset-0 z-50 starting:translate-y-[6%] starting:opacity-0 data-leaving:translate-y-[6%] data-leaving:opacity-0',
  },
  sidePanel: {
    ms: 240,
    surface:
      'fixed inset-y-0 right-0 z-50 starting:translate-x-full starting:opacity-98 data-leaving:translate-x-full data-leaving:opacity-98',
  },
} satisfies Record<string, Kind>;

export interface SurfaceProps extends ComponentProps<'div'> {
  kind: keyof typeof kinds;
  isOpen: boolean;
  /** Called when the user clicks beside the surface. */
  onClose?: () => void;
  /** Called by the back button of a phone; `onClose` unless given. */
  onBack?: () => void;
  /** "clear" takes the clicks beside the surface without dimming the page; "none" leaves the page in reach. */
  backdrop?: 'dim' | 'clear' | 'none';
  backdropClassName?: string;
  keepReachable?: string;
  /** The test id of the full-screen layer that centres the surface. */
  layerTestId?: string;
  /** Gets the page's key presses while this is the topmost overlay. */
  onPageKeyDown?: (event: KeyboardEvent) => void;
}

/**
 * The surface under every dialog, sheet, popover and panel. It stands at the end of the document, outside the moving
 * pages, and belongs to the page that opened it: when another page covers that one, it goes too. Its kind may
 * change while it is open: the content keeps its state and the focus.
 */
export function Surface({ isOpen, ...props }: SurfaceProps) {
  const isShown = usePageIsActive() && isOpen;
  const isDrawn = usePresence(isShown, kinds[props.kind].ms);
  return isDrawn ? createPortal(<OpenSurface isOpen={isShown} {...props} />, document.body) : null;
}

/** React hands events on to whoever opened the overlay: a row must not take a press in its dialog for its own. */
const stop = (event: { stopPropagation: () => void }) => event.stopPropagation();

function OpenSurface({
  kind,
  isOpen,
  onClose,
  onBack = onClose,
  backdrop = 'dim',
  backdropClassName,
  keepReachable,
  layerTestId,
  onPageKeyDown,
  className,
  style,
  children,
  ...props
}: SurfaceProps) {
  const root = useRef<HTMLDivElement>(null);
  const isModal = backdrop !== 'none';
  useOverlay(root, { isOpen, isModal, keepReachable, onKeyDown: onPageKeyDown, onBack });
  const opening = useOpeningCount(isOpen);
  const panel = useRef<HTMLDivElement>(null);
  useTitleAsName(panel);

  const { ms, frame, surface, backdrop: backdropClass }: Kind = kinds[kind];
  const leaving = isOpen ? undefined : '';
  const dialog = (
    <div
      ref={panel}
      role="dialog"
      aria-modal={isModal}
      tabIndex={-1}
      {...props}
      data-leaving={leaving}
      className={mergeClassNames('ease-glide transition-[opacity,translate,scale] outline-none', surface, className)}
      style={{ ...style, transitionDuration: `${ms}ms` }}
    >
      <Content key={opening} isOpen={isOpen}>
        {children}
      </Content>
    </div>
  );
  return (
    <div
      ref={root}
      data-above-overlays={kind === 'notice' || undefined}
      inert={!isOpen}
      onClick={stop}
      onPointerDown={stop}
      onContextMenu={stop}
      className="group/overlay"
    >
      {isModal && (
        <OverlayBackdrop
          isOpen={isOpen}
          onClose={onClose}
          className={mergeClassNames(
            'group-data-above-another/overlay:z-50',
            backdropClass,
            backdropClassName,
            backdrop === 'clear' && 'bg-transparent',
          )}
        />
      )}
      <div data-testid={layerTestId} className={frame ?? 'contents'}>
        {dialog}
      </div>
    </div>
  );
}

/** Shows what it last showed while the surface leaves: callers clear their data on closing. */
const Content = memo(
  ({ children }: { isOpen: boolean; children: ReactNode }) => children,
  (_, next) => !next.isOpen,
);

/** A screen reader announces the surface by its first heading, unless the caller named it. */
function useTitleAsName(panel: { current: HTMLElement | null }): void {
  const id = useId();
  useLayoutEffect(() => {
    const surface = panel.current;
    if (!surface) return undefined;
    const name = () => {
      const title = surface.querySelector('h1, h2, h3');
      if (!title || surface.hasAttribute('aria-label')) return;
      title.id ||= id;
      surface.setAttribute('aria-labelledby', title.id);
    };
    name();
    // Content that goes on to another step replaces its heading without a render of the surface.
    const observer = new MutationObserver(name);
    observer.observe(surface, { childList: true, subtree: true });
    return () => observer.disconnect();
  }, [panel, id]);
}
