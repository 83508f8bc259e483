import { useState } from 'react';
import { useLocation } from 'react-router';
import { AuthStore } from '#core/session/authStore.ts';
import { type RecordDraft, useRecordDraft } from './useRecordDraft.ts';

/**
 * `useRecordDraft` for a form that fills a page of its own: a link or the browser's back leads away without a question,
 * and the edits are there when the page is opened again.
 */
export function usePageDraft<Fields extends object>(record: Fields): RecordDraft<Fields> {
  const { pathname } = useLocation();
  // A form that is still on screen after a sign-out must not keep anything for the next user.
  const [userId] = useState(() => AuthStore.getState().user?.id);
  return useRecordDraft(record, pathname, { keptAs: `${userId} ${pathname}` });
}
