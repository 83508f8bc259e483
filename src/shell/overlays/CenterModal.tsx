import { mergeClassNames } from '#core/lib/classNames.ts';
import { Surface, type SurfaceProps } from './Surface.tsx';

interface CenterModalProps extends Omit<SurfaceProps, 'kind' | 'backdrop'> {
  /** False: only its own buttons close it, neither a click beside it nor the back button of a phone. */
  isDismissible?: boolean;
}

const stayOpen = () => {};

/** A card in the middle, on phones too. */
export function CenterModal({ isDismissible = true, onClose, className, ...props }: CenterModalProps) {
  return (
    <Surface
      {...props}
      kind="modal"
      onClose={isDismissible ? onClose : stayOpen}
      className={mergeClassNames('admin-modal', className)}
    />
  );
}
