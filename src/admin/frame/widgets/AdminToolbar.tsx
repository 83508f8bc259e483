import { Search, X } from 'lucide-react';
import type { KeyboardEvent, ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { isComposing } from '#shell/ui/isComposing.ts';

interface RowProps {
  className?: string;
  children: ReactNode;
}

/** On a phone a search shares its line with what fits beside it. */
export const AdminToolbar = ({ className, children }: RowProps) => (
  <div
    className={mergeClassNames(
      'flex flex-wrap items-center gap-2 max-sm:*:has-[[type=search]]:flex-[1_1_13rem]',
      className,
    )}
  >
    {children}
  </div>
);

export const AdminToolbarActions = ({ className, children }: RowProps) => (
  <AdminToolbar className={mergeClassNames('ml-auto', className)}>{children}</AdminToolbar>
);

interface AdminToolbarSearchProps {
  value: string;
  onChange: (value: string) => void;
  onSubmit?: () => void;
  placeholder?: string;
  /** @reserved */
  clearable?: boolean;
  testId?: string;
  className?: string;
}

export function AdminToolbarSearch(props: AdminToolbarSearchProps) {
  const { value, onChange, onSubmit, placeholder, clearable = true, testId, className } = props;
  function submitOnEnter(event: KeyboardEvent) {
    if (!onSubmit || event.key !== 'Enter' || isComposing(event.nativeEvent)) return;
    event.preventDefault();
    onSubmit();
  }
  return (
    <label
      className={mergeClassNames(
        'ui-control flex min-h-8 w-full items-center gap-2 rounded-md pr-1 pl-2.5 sm:w-64',
        className,
      )}
    >
      <Search className="text-muted size-3.5 shrink-0" />
      <input
        type="search"
        value={value}
        placeholder={placeholder}
        aria-label={placeholder ?? '搜索'}
        data-testid={testId}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={submitOnEnter}
        className="min-w-0 flex-1 text-xs outline-none [&::-webkit-search-cancel-button]:hidden"
      />
      {clearable && value && (
        <button
          type="button"
          aria-label="Clear"
          data-testid={testId && `${testId}-clear`}
          onClick={() => onChange('')}
          className="text-muted hover:text-foreground grid size-6 place-items-center rounded-sm"
        >
          <X className="size-3.5" />
        </button>
      )}
    </label>
  );
}
