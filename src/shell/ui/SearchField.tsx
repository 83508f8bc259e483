import { Search } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { Input } from './Input.tsx';

interface SearchFieldProps extends Omit<ComponentProps<'input'>, 'onChange' | 'value'> {
  value: string;
  onChange: (value: string) => void;
  /** Stands in place of the magnifier, 96 px wide. */
  start?: ReactNode;
}

/** A field to search with; the placeholder says in what and serves as its name. */
export const SearchField = ({ onChange, start, className, placeholder, ...props }: SearchFieldProps) => (
  <span className={mergeClassNames('relative block', className)}>
    {start ?? (
      <Search
        aria-hidden="true"
        className="text-muted pointer-events-none absolute top-1/2 left-3 size-4 -translate-y-1/2"
      />
    )}
    <Input
      type="search"
      enterKeyHint="search"
      aria-label={placeholder}
      placeholder={placeholder}
      {...props}
      onChange={(event) => onChange(event.target.value)}
      // The browser's own cross is blue.
      className={`h-10 rounded-lg pr-3 [&::-webkit-search-cancel-button]:grayscale ${start ? 'pl-29' : 'pl-9'}`}
    />
  </span>
);
