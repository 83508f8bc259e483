import { mergeClassNames } from '#core/lib/classNames.ts';
import { Surface, type SurfaceProps } from './Surface.tsx';

interface SidePanelProps extends Omit<SurfaceProps, 'kind' | 'backdrop'> {
  showBackdrop?: boolean;
}

/** A panel at the right edge, as wide as its class says. */
export function SidePanel({ showBackdrop = true, className, ...props }: SidePanelProps) {
  return (
    <Surface
      {...props}
      kind="sidePanel"
      backdrop={showBackdrop ? 'dim' : 'none'}
      className={mergeClassNames('bg-floating border-l shadow-lg', className)}
    />
  );
}
