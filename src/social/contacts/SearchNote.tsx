import type { ReactNode } from 'react';
import { Spinner } from '#shell/ui/Spinner.tsx';

interface SearchNoteProps {
  isLoading?: boolean;
  testId?: string;
  children: ReactNode;
}

/** What stands under a search field in place of results. */
export const SearchNote = ({ isLoading = false, testId, children }: SearchNoteProps) => (
  <p
    role="status"
    data-testid={testId}
    className="text-2sm text-muted flex items-center justify-center gap-2 px-2 py-4"
  >
    {isLoading && <Spinner size={14} />}
    {children}
  </p>
);
