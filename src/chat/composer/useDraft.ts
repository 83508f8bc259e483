import { type SetStateAction, useCallback } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { onLocalDataWipe } from '#core/session/logout.ts';

/** What was typed and not sent, by conversation, for as long as the application is open. */
const DraftStore = createStore<Readonly<Record<string, string>>>(() => ({}));
onLocalDataWipe(() => DraftStore.setState({}, true));

/** The text in the box of a conversation. What is sent leaves it, and what fails comes back, wherever the user is. */
export function useDraft(conversationId: string) {
  const text = useStore(DraftStore, (drafts) => drafts[conversationId] ?? '');
  const setText = useCallback(
    (next: SetStateAction<string>) =>
      DraftStore.setState(({ [conversationId]: current = '' }) => ({
        [conversationId]: typeof next === 'function' ? next(current) : next,
      })),
    [conversationId],
  );
  return [text, setText] as const;
}
