import { type QueryClient, useQueryClient } from '@tanstack/react-query';
import { Activity, useEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { buildPrivateChatProps } from '#conversations/home/privateConversation.ts';
import { poll, sleep } from '#core/lib/async.ts';
import { conversationsQueryOptions } from '#core/messages/conversationsQuery.ts';
import { getCachedMessages } from '#core/messages/queries.ts';
import type { Conversation } from '#core/messages/types.ts';
import { RowBoundary } from '#shell/notices/RowBoundary.tsx';
import { PrivateChatPage } from './PrivateChatPage.tsx';

/** The list has the processor to itself at first; the messages of its first chats are fetched ahead meanwhile. */
const waiting = { first: 1000, every: 250, until: 10_000 };
/** Time enough for a slow phone to render it. */
const KEPT_MS = 3000;

let isWarm = false;

const findLoadedChat = (client: QueryClient) =>
  client
    .getQueryData(conversationsQueryOptions.queryKey)
    ?.find(({ id, type }) => type !== 'group' && getCachedMessages(client, id)?.syncedSeq);

/**
 * Code is slow the first time it runs, so the first chat would be the slowest to open. This renders one ahead, while
 * React has nothing else to do, outside the document. A hidden `Activity` runs no effects: nothing is fetched, entered
 * or marked as read.
 */
export function ChatWarmUp() {
  const client = useQueryClient();
  const [sample, setSample] = useState<Conversation>();
  // In a template no image is loaded.
  const [container] = useState(() => document.createElement('template').content);

  useEffect(() => {
    if (isWarm) return undefined;
    const end = new AbortController();
    async function warmUp() {
      const chat = await poll({ ...waiting, signal: end.signal }, async () => findLoadedChat(client));
      if (!chat) return;
      isWarm = true;
      setSample(chat);
      await sleep(KEPT_MS);
      setSample(undefined);
    }
    void warmUp();
    return () => end.abort();
  }, [client]);

  if (!sample) return null;
  return createPortal(
    <Activity mode="hidden">
      <RowBoundary record={sample}>
        <PrivateChatPage {...buildPrivateChatProps(sample)} />
      </RowBoundary>
    </Activity>,
    container,
  );
}
