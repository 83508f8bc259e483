import { mergeClassNames } from '#core/lib/classNames.ts';
import { Surface, type SurfaceProps } from './Surface.tsx';

interface CenterModalProps extends Omit<SurfaceProps, 'kind' | 'backdrop' | 'onBack'> {
  /** False: a click beside it doesn't close it. */
  isDismissible?: boolean;
}

/** A card in the middle, on phones too. */
export const CenterModal = ({ isDismissible = true, onClose, className, ...props }: CenterModalProps) => (
  <Surface
    {...props}
    kind="modal"
    onClose={isDismissible ? onClose : undefined}
    onBack={onClose}
    className={mergeClassNames('admin-modal', className)}
  />
);
