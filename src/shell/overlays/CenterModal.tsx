import { mergeClassNames } from '#core/lib/classNames.ts';
import { Surface, type SurfaceProps } from './Surface.tsx';

/** A card in the middle, on phones too. */
export function CenterModal({ className, ...props }: Omit<SurfaceProps, 'kind' | 'backdrop'>) {
  return <Surface {...props} kind="modal" className={mergeClassNames('admin-modal', className)} />;
}
