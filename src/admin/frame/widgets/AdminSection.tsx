import { type ReactNode, useState } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';

interface AdminSectionProps {
  title: ReactNode;
  defaultOpen?: boolean;
  testId?: string;
  /** For the content: "max-h-100 overflow-y-auto" makes a long one scroll. */
  contentClassName?: string;
  children: ReactNode;
}

/** A section that folds; closed, it mounts nothing of its content. Stands in an `AdminSections`. */
export function AdminSection({ title, defaultOpen = false, testId, contentClassName, children }: AdminSectionProps) {
  const [isOpen, setIsOpen] = useState(defaultOpen);
  return (
    <section data-testid={testId}>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className="hover:bg-raised/60 flex min-h-9 w-full items-center gap-2 px-3 text-left text-xs font-medium -outline-offset-2"
      >
        <span className="min-w-0 flex-1 wrap-anywhere">{title}</span>
        <span aria-hidden="true" className="text-muted text-sm font-normal">
          {isOpen ? '−' : '+'}
        </span>
      </button>
      {isOpen && <div className={mergeClassNames('px-3 pt-1 pb-3', contentClassName)}>{children}</div>}
    </section>
  );
}

export const AdminSections = ({ className, children }: { className?: string; children: ReactNode }) => (
  <div className={mergeClassNames('divide-y overflow-clip rounded-lg border', className)}>{children}</div>
);
