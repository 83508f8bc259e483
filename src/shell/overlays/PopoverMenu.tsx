import type { LucideProps } from 'lucide-react';
import type { ComponentType, ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { Surface } from './Surface.tsx';

interface PopoverMenuProps {
  isOpen: boolean;
  onClose: () => void;
  label: string;
  /** Where its upper corner stands in the viewport. */
  place: { top: number; left?: number; right?: number };
  testId?: string;
  className?: string;
  children: ReactNode;
}

/** A few things to do, beside what they are about. A press beside it, or Escape, closes it. */
export const PopoverMenu = ({ isOpen, onClose, label, place, testId, className, children }: PopoverMenuProps) => (
  <Surface
    kind="popover"
    backdrop="clear"
    isOpen={isOpen}
    onClose={onClose}
    onPageKeyDown={(event) => event.key === 'Escape' && onClose()}
    aria-label={label}
    data-testid={testId}
    style={place}
    className={mergeClassNames(
      'bg-floating rounded-2xl border p-1.5 shadow-md data-leaving:-translate-y-1.5 starting:-translate-y-2 starting:scale-96',
      className,
    )}
  >
    {children}
  </Surface>
);

interface MenuItemProps {
  icon: ComponentType<LucideProps>;
  label: ReactNode;
  onClick: () => void;
  disabled?: boolean;
  /** For what can't be taken back. */
  isDestructive?: boolean;
  testId?: string;
}

export const MenuItem = ({ icon: Icon, label, onClick, disabled, isDestructive, testId }: MenuItemProps) => (
  <button
    type="button"
    data-testid={testId}
    disabled={disabled}
    onClick={onClick}
    className={mergeClassNames(
      'text-2sm hover:bg-raised flex w-full items-center gap-2.5 rounded-lg p-1.5 pr-3 text-left disabled:opacity-50',
      isDestructive && 'text-destructive',
    )}
  >
    <span
      className={mergeClassNames(
        'bg-raised text-muted grid size-7 shrink-0 place-items-center rounded-sm',
        isDestructive && 'text-inherit',
      )}
    >
      <Icon size={16} />
    </span>
    {label}
  </button>
);
