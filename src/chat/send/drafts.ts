import { type SetStateAction, useCallback } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { onLocalDataWipe } from '#core/session/logout.ts';

/** What was typed and not sent, by conversation, for as long as the application is open. */
const DraftStore = createStore<Readonly<Record<string, string>>>(() => ({}));
onLocalDataWipe(() => DraftStore.setState({}, true), { isUnsent: true });

const changeDraft = (conversationId: string, change: (text: string) => string): void =>
  DraftStore.setState((drafts) => ({ [conversationId]: change(drafts[conversationId] ?? '') }));

/** What has been sent leaves the box, however it was sent and wherever the user is; what was written since stays. */
export const clearSentDraft = (conversationId: string, sent: string): void =>
  changeDraft(conversationId, (text) => (text.trim() === sent ? '' : text));

/** The text in the box of a conversation. */
export function useDraft(conversationId: string) {
  const text = useStore(DraftStore, (drafts) => drafts[conversationId] ?? '');
  const setText = useCallback(
    (next: SetStateAction<string>) => changeDraft(conversationId, typeof next === 'function' ? next : () => next),
    [conversationId],
  );
  return [text, setText] as const;
}
