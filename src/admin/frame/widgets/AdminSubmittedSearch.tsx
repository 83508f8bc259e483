import { useLocation } from 'react-router';
import { useRecordDraft } from '#shell/ui/useRecordDraft.ts';
import { AdminToolbarSearch } from './AdminToolbar.tsx';

interface AdminSubmittedSearchProps {
  /** The search in force. */
  value: string;
  /** Gets the trimmed text. */
  onSubmit: (value: string) => void;
  placeholder: string;
  testId?: string;
}

/** A search box that searches on Enter. When the address changes it shows the search in force again. */
export function AdminSubmittedSearch({ value, onSubmit, ...box }: AdminSubmittedSearchProps) {
  const { values, set } = useRecordDraft({ text: value }, useLocation().search);
  return (
    <AdminToolbarSearch
      {...box}
      value={values.text}
      onChange={(text) => set('text', text)}
      onSubmit={() => onSubmit(values.text.trim())}
    />
  );
}
