import { type SetStateAction, useCallback } from 'react';
import { useStore } from 'zustand';
import { getSessionItemSync as getItem, setSessionItemSync as setItem } from '#core/device/kvStorage.ts';
import { persistedStore } from '#core/device/persistedStore.ts';
import { text } from '#core/lib/read.ts';
import { onLocalDataWipe } from '#core/session/logout.ts';

type Drafts = Readonly<Record<string, string>>;

const withText = (drafts: object): Drafts =>
  Object.fromEntries(Object.entries(drafts).filter(([, draft]) => text(draft) !== ''));

/** What was typed and not sent, by conversation. Each tab has its own, also after a reload. */
const DraftStore = persistedStore<Drafts>(() => ({}), {
  key: 'vesk-chat-drafts',
  storage: () => ({ getItem, setItem }),
  keep: withText,
  restore: withText,
});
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
