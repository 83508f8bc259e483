import { ChevronRight } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';

/** A row of figures, inside a panel. */
export const ProfileFigures = ({ children }: { children: ReactNode }) => (
  <div className="grid grid-cols-3 divide-x py-3.5 text-center">{children}</div>
);

interface ProfileFigureProps {
  value: number;
  label: string;
  testId: string;
  /** Makes the whole cell a button. */
  link?: ComponentProps<'button'>;
}

export function ProfileFigure({ value, label, testId, link }: ProfileFigureProps) {
  const content = (
    <>
      <b className="block truncate text-2xl font-semibold tabular-nums">{value}</b>
      <span className="text-muted flex items-center justify-center text-xs">
        {label}
        {link && <ChevronRight aria-hidden="true" className="text-faint -mr-3 size-3 shrink-0" />}
      </span>
    </>
  );
  return (
    <div data-testid={testId} className="min-w-0 px-1">
      {link ? (
        <button type="button" data-testid={`${testId}-button`} {...link} className="hover:text-accent block w-full">
          {content}
        </button>
      ) : (
        content
      )}
    </div>
  );
}
