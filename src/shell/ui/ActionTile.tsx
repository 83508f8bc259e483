import type { LucideIcon } from 'lucide-react';
import type { ComponentProps } from 'react';

interface ActionTileProps extends ComponentProps<'button'> {
  icon: LucideIcon;
  label: string;
}

/** One of several actions that stand side by side: a picture in a square over its name. */
export const ActionTile = ({ icon: Icon, label, ...props }: ActionTileProps) => (
  <button
    type="button"
    title={label}
    {...props}
    className="group text-2xs flex flex-col items-center gap-1.5 rounded-lg py-2 disabled:opacity-50"
  >
    <span className="bg-raised group-hover:text-accent grid size-10 place-items-center rounded-lg">
      <Icon aria-hidden="true" className="size-5" />
    </span>
    {label}
  </button>
);
