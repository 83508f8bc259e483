import { mergeClassNames } from '#core/lib/classNames.ts';
import { isSecondPress } from '#shell/ui/isSecondPress.ts';
import { usePresence } from './usePresence.ts';

interface OverlayBackdropProps {
  isOpen: boolean;
  onClose?: () => void;
  className?: string;
}

/** Dims the page; a click on it closes what lies above. */
export function OverlayBackdrop({ isOpen, onClose, className }: OverlayBackdropProps) {
  if (!usePresence(isOpen, 180)) return null;
  return (
    <div
      aria-hidden="true"
      data-leaving={isOpen ? undefined : ''}
      onClick={(event) => !isSecondPress(event) && onClose?.()}
      className={mergeClassNames(
        'ui-overlay-backdrop fixed inset-0 z-40 touch-none transition-opacity duration-180 data-leaving:pointer-events-none data-leaving:opacity-0 starting:opacity-0',
        className,
      )}
    />
  );
}
