import { useEffect, useMemo, useState } from 'react';
import type { ChatMessage } from '#core/messages/types.ts';
import { createRowKeys } from './rowKeys.ts';
import { annotateSenderGroups, BUBBLE_REVEAL_MAX_MS, type MessageRow, splitAgentBubbles } from './rows.ts';

interface RowOptions {
  mode: 'direct' | 'group';
  splitAgentMessages: boolean;
  omittedMessageId?: string;
}

export interface MessageRows {
  rows: readonly MessageRow[];
  /** The name of each row; the same list until a row comes or goes. */
  keys: readonly string[];
  keyOf: (message: ChatMessage) => string;
}

/** The rows of a conversation as they can be seen now; the bubbles of a new reply come one after the other. */
export function useMessageRows(messages: readonly ChatMessage[], options: RowOptions): MessageRows {
  const { mode, splitAgentMessages, omittedMessageId } = options;
  const [now, setNow] = useState(() => Date.now());
  const [keyOf] = useState(createRowKeys);

  const { rows, nextRevealAt } = useMemo(() => {
    const shown = omittedMessageId ? messages.filter(({ id }) => id !== omittedMessageId) : messages;
    const bubbles = splitAgentBubbles(shown, now, { splitAgentMessages });
    return { rows: annotateSenderGroups(bubbles.messages, mode), nextRevealAt: bubbles.nextRevealAt };
  }, [messages, now, splitAgentMessages, mode, omittedMessageId]);

  useEffect(() => {
    if (nextRevealAt === null) return undefined;
    // The service's clock may be far from this device's, and timers can be early: the next bubble comes all the same.
    const wait = Math.min(nextRevealAt - Math.max(now, Date.now()), BUBBLE_REVEAL_MAX_MS);
    const timer = setTimeout(() => setNow(Math.max(nextRevealAt, Date.now())), wait);
    return () => clearTimeout(timer);
  }, [nextRevealAt, now]);

  return { rows, keys: useUnchanged(rows.map(keyOf)), keyOf };
}

function useUnchanged(list: readonly string[]): readonly string[] {
  const [known, setKnown] = useState(list);
  if (known.length === list.length && known.every((key, i) => key === list[i])) return known;
  setKnown(list);
  return list;
}
