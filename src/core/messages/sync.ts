import type { Query, QueryClient } from '@tanstack/react-query';
import { getMessages } from '#core/api/conversations.ts';
import { chatQueryKeys } from '#core/query/keys.ts';
import { AuthStore } from '#core/session/authStore.ts';
import { ChatRuntimeStore } from '#core/status/chatRuntime.ts';
import { type FetchedRange, loadConversationMessages, saveConversationMessages } from './localStore.ts';
import {
  createMessagePage,
  hasSeq,
  isDisplayableMessage,
  MESSAGE_CACHE_LIMIT,
  mergeMessageLists,
  messageIdentityKeys,
  normalizeMessagePage,
} from './model.ts';
import type { ChatMessage, MessagePage, ServerMessage } from './types.ts';

const OLDER_PAGE_SIZE = 30;
/** For a long way back. */
const LARGE_PAGE_SIZE = 200;

/** A part of the history without gaps, as the service has it. */
interface FetchedPart extends MessagePage, FetchedRange {}

type FetchPart = (conversationId: string, page: MessagePage) => Promise<FetchedPart | undefined>;

const bySeq = (a: ServerMessage, b: ServerMessage) => (a.seq ?? Infinity) - (b.seq ?? Infinity);

const lowestSeq = (messages: readonly { seq?: number | null }[]) => messages.find(hasSeq)?.seq;

const highestSeq = (messages: readonly { seq?: number | null }[]) => messages.findLast(hasSeq)?.seq;

const fetchNewest: FetchPart = async (conversationId, { syncedSeq = 0 }) => {
  const answer = await getMessages(conversationId);
  const messages = answer.messages.toSorted(bySeq);
  const highest = highestSeq(messages) ?? 0;
  return {
    ...normalizeMessagePage({ ...answer, messages }),
    syncedSeq: highest,
    from: answer.hasMore ? (lowestSeq(messages) ?? 0) : 0,
    // What an earlier fetch had and this one has not is gone, also at the end.
    to: Math.max(highest, syncedSeq),
  };
};

/** Replies that were still written and voices without their words: the service knows more of them by now. */
const isUnfinished = ({ isStreaming, transcriptStatus }: ChatMessage) =>
  isStreaming === true || transcriptStatus === 'processing';

const fetchNewer: FetchPart = async (conversationId, page) => {
  const unfinished = lowestSeq(page.messages.slice(-OLDER_PAGE_SIZE).filter(isUnfinished)) ?? Infinity;
  const afterSeq = Math.min(page.syncedSeq ?? 0, unfinished - 1);
  if (afterSeq <= 0) return fetchNewest(conversationId, page);
  const answer = await getMessages(conversationId, { afterSeq });
  // More than one answer holds: then the conversation goes on from its newest page.
  if (answer.hasMore && answer.messages.length > 0) return fetchNewest(conversationId, page);
  const messages = answer.messages.toSorted(bySeq);
  const newest = messages.slice(-MESSAGE_CACHE_LIMIT);
  const from = newest.length < messages.length ? (lowestSeq(newest) ?? 0) : afterSeq + 1;
  const to = Math.max(highestSeq(newest) ?? 0, page.syncedSeq ?? 0);
  if (to < from) return undefined;
  return { ...normalizeMessagePage({ messages: newest, hasMore: true }), syncedSeq: to, from, to };
};

interface BackwardFetch {
  /** Messages in one answer. */
  limit: number;
  /** Go on until everything from this number on is there. */
  backTo?: number;
  signal?: AbortSignal;
}

/** Pages back at least until there is something to show. */
const fetchBackwards =
  ({ limit, backTo = Infinity, signal }: BackwardFetch): FetchPart =>
  async (conversationId, page) => {
    const first = lowestSeq(page.messages);
    if (first === undefined) return undefined;
    const found: ServerMessage[] = [];
    for (let before = first; ;) {
      const answer = await getMessages(conversationId, { before, limit }, { signal });
      const earlier = answer.messages.filter(hasSeq).filter(({ seq }) => seq < before);
      found.push(...earlier);
      // An answer that leads no further back is the end, whatever it says: asking again would bring the same.
      const hasMore = answer.hasMore && earlier.length > 0;
      before = Math.min(before, ...earlier.map(({ seq }) => seq));
      if (hasMore && (before > backTo || !earlier.some(isDisplayableMessage))) continue;
      return {
        ...normalizeMessagePage({ messages: found.toSorted(bySeq), hasMore }),
        from: hasMore ? before : 0,
        to: first - 1,
      };
    }
  };

const fetchers = { newest: fetchNewest, newer: fetchNewer, older: fetchBackwards({ limit: OLDER_PAGE_SIZE }) };

const keysOf = (messages: readonly ChatMessage[]) =>
  new Set(messages.flatMap((message) => [...messageIdentityKeys(message)]));

const isIn = (message: ChatMessage, keys: ReadonlySet<string>) =>
  [...messageIdentityKeys(message)].some((key) => keys.has(key));

/**
 * Puts a fetched part into the page as it is now; `before` is the page as it was when the request began. What has
 * changed in between is newer than the answer.
 */
function joinPart(now: MessagePage, before: MessagePage, part: FetchedPart, isReconnect: boolean): MessagePage {
  const unchanged = new Set(before.messages);
  const fetchedKeys = keysOf(part.messages);
  const follows = part.from <= (now.syncedSeq ?? 0) + 1;
  const kept = now.messages.filter((message) => {
    // Replies whose stream broke off with the connection have come again with the fetched messages.
    if (!hasSeq(message)) return !(isReconnect && message.role === 'agent' && unchanged.has(message));
    // Messages stand side by side only when nothing can be missing between them.
    if (message.seq < part.from) return follows;
    return message.seq > part.to || isIn(message, fetchedKeys) || !unchanged.has(message);
  });
  const nowKeys = keysOf(now.messages);
  const removedKeys = keysOf(before.messages.filter((message) => !isIn(message, nowKeys)));
  const messages = mergeMessageLists(
    kept,
    [
      ...part.messages.filter((message) => !isIn(message, removedKeys)),
      ...kept.filter((message) => !unchanged.has(message)),
    ],
    Infinity,
  );
  const reachesBack = (lowestSeq(messages) ?? Infinity) < part.from;
  return {
    ...now,
    messages,
    hasMore: reachesBack ? now.hasMore : part.hasMore,
    syncedSeq: part.syncedSeq ?? now.syncedSeq,
  };
}

async function sync(
  client: QueryClient,
  conversationId: string,
  fetchPart: FetchPart,
  isReconnect = false,
): Promise<MessagePage> {
  const key = chatQueryKeys.messages(conversationId);
  const read = () => client.getQueryData<MessagePage>(key) ?? createMessagePage([]);
  const userId = AuthStore.getState().user?.id;
  const before = read();
  const part = await fetchPart(conversationId, before);
  const now = read();
  if (!part || AuthStore.getState().user?.id !== userId) return now;
  // Meanwhile the page may have been emptied, or begun anew further on: then older messages join nothing.
  const isOlderPart = part.syncedSeq === undefined;
  if (isOlderPart && (lowestSeq(now.messages) ?? Infinity) > part.to + 1) return now;

  const joined = joinPart(now, before, part, isReconnect);
  const page = isOlderPart ? { ...joined, isReadBack: true } : joined;
  client.setQueryData<MessagePage>(key, page);
  const isFetched = (message: ChatMessage) => hasSeq(message) && message.seq >= part.from && message.seq <= part.to;
  void saveConversationMessages(conversationId, page.messages.filter(isFetched), part);
  return page;
}

/**
 * The road by which history enters: fetches, merges with what the page holds, stores, and gives the page. "newer" asks
 * for what came after the last fetch. Fails when the request does.
 */
export const syncConversation = (
  client: QueryClient,
  conversationId: string,
  reach: keyof typeof fetchers = 'newest',
): Promise<MessagePage> => sync(client, conversationId, fetchers[reach]);

/** Fetches everything between the page and an old message, so that one can read on from there to now. */
export const syncConversationBackTo = (
  client: QueryClient,
  conversationId: string,
  seq: number,
  signal?: AbortSignal,
): Promise<MessagePage> =>
  sync(client, conversationId, fetchBackwards({ limit: LARGE_PAGE_SIZE, backTo: seq, signal }));

/** Live messages can have come in after others were missed: what stands behind such a gap waits for the next fetch. */
function withoutGap(page: MessagePage): MessagePage {
  let last = page.syncedSeq ?? 0;
  const messages = page.messages.filter((message) => {
    if (!hasSeq(message)) return true;
    if (message.seq > last + 1) return false;
    last = Math.max(last, message.seq);
    return true;
  });
  return messages.length < page.messages.length ? { ...page, messages } : page;
}

/** Shows what the device knows of a conversation, before any request. Gives the page, if there is something to show. */
export async function restoreConversation(
  client: QueryClient,
  conversationId: string,
): Promise<MessagePage | undefined> {
  const key = chatQueryKeys.messages(conversationId);
  const isFetched = client.getQueryData<MessagePage>(key)?.syncedSeq;
  const stored = isFetched ? undefined : await loadConversationMessages(conversationId);
  return client.setQueryData<MessagePage>(key, (page) => {
    if (page?.syncedSeq) return withoutGap(page);
    if (!stored?.syncedSeq) return page;
    const messages = mergeMessageLists(stored.messages, page?.messages ?? [], Infinity);
    return withoutGap({ messages, hasMore: stored.meta?.hasMore ?? false, syncedSeq: stored.syncedSeq });
  });
}

/** After a lost connection: chats on screen catch up; the others are read anew when they are next opened. */
export async function catchUpConversations(client: QueryClient): Promise<void> {
  const onScreen = ChatRuntimeStore.getState().conversationId;
  const cached = client.getQueryCache().findAll({ queryKey: chatQueryKeys.allMessages() });
  const isShown = (query: Query) => query.getObserversCount() > 0 || query.queryKey[2] === onScreen;
  for (const { queryKey } of cached.filter((query) => !isShown(query))) client.removeQueries({ queryKey, exact: true });
  const shown = cached.filter(isShown).map(({ queryKey }) => sync(client, String(queryKey[2]), fetchNewest, true));
  await Promise.allSettled(shown);
}
