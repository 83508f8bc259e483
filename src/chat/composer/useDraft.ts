import { useEffect, useState } from 'react';
import { onLocalDataWipe } from '#core/session/logout.ts';

/** What was typed and not sent, by conversation, for as long as the application is open. */
const drafts = new Map<string, string>();
onLocalDataWipe(() => drafts.clear());

/** The text in the box of a conversation; whoever comes back finds it as it was. */
export function useDraft(conversationId: string) {
  const [text, setText] = useState(() => drafts.get(conversationId) ?? '');
  useEffect(() => {
    if (text) drafts.set(conversationId, text);
    else drafts.delete(conversationId);
  }, [conversationId, text]);
  return [text, setText] as const;
}
