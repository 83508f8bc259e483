import { useLocation } from 'react-router';
import { type RecordDraft, useRecordDraft } from './useRecordDraft.ts';

/**
 * `useRecordDraft` for a form that fills a page of its own: a link or the browser's back leads away without a question,
 * and the edits are there when the page is opened again.
 */
export function usePageDraft<Fields extends object>(record: Fields): RecordDraft<Fields> {
  const { pathname } = useLocation();
  return useRecordDraft(record, { storageKey: pathname });
}
