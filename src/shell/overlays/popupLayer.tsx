import { createContext, use, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { usePageIsActive } from '#shell/navigation/pageActivity.ts';
import { enterOverlay } from './useOverlay.ts';

/** The look of the list that a select or a menu opens. */
export const popupClasses =
  'bg-floating text-foreground animate-popup-in data-[state=closed]:animate-popup-out z-50 min-w-32 origin-(--radix-popper-transform-origin) rounded-xl border shadow-md outline-none data-[side=bottom]:[--popup-from:0_-8px] data-[side=left]:[--popup-from:8px_0] data-[side=right]:[--popup-from:-8px_0] data-[side=top]:[--popup-from:0_8px]';

interface PopupState {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

export const PopupContext = createContext<PopupState>({ open: false, onOpenChange: () => {} });

/** Whether a select or a menu is open. It is kept outside the primitive, so that the back button can close it. */
export function usePopupState(props: Partial<PopupState> & { defaultOpen?: boolean }): PopupState {
  const [isOpen, setIsOpen] = useState(props.defaultOpen ?? false);
  const isPageActive = usePageIsActive();
  if (isOpen && !isPageActive) setIsOpen(false);
  return {
    open: isPageActive && (props.open ?? isOpen),
    onOpenChange(open) {
      setIsOpen(open);
      props.onOpenChange?.(open);
    },
  };
}

/** The primitive gives the focus back only when the popup has faded out: by then another field may have it. */
export function keepMovedFocus(event: Event): void {
  if (document.activeElement !== document.body) event.preventDefault();
}

/** The click of a tap goes to whatever lies under the finger when it lifts, and by then the popup has gone. */
function swallowTap(): void {
  const touch = new AbortController();
  const end = (event: TouchEvent) => {
    if (event.cancelable) event.preventDefault();
    touch.abort();
  };
  document.addEventListener('touchend', end, { signal: touch.signal });
  document.addEventListener('touchcancel', end, { signal: touch.signal });
}

/**
 * Makes the popup in which it stands the topmost overlay: Escape, the back button and a press beside it close the
 * popup, and not the dialog beneath. The focus is left to the primitive.
 */
export function PopupLayer() {
  const { open, onOpenChange } = use(PopupContext);
  const marker = useRef<HTMLSpanElement>(null);
  const close = useEffectEvent(() => onOpenChange(false));
  useLayoutEffect(() => {
    const element = marker.current?.parentElement;
    // A closed select renders its options outside the document.
    if (!open || !element?.isConnected) return undefined;
    const closeOnTouchBeside = ({ pointerType, target }: PointerEvent) => {
      if (pointerType !== 'touch' || (target instanceof Node && element.contains(target))) return;
      swallowTap();
      close();
    };
    const leave = enterOverlay({ element, isModal: true, onBack: () => close() });
    document.addEventListener('pointerdown', closeOnTouchBeside, { capture: true });
    return () => {
      document.removeEventListener('pointerdown', closeOnTouchBeside, { capture: true });
      leave();
    };
  }, [open]);
  return <span ref={marker} hidden />;
}
