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

/** A part of the history without gaps, as the service has it. */
interface FetchedPart extends MessagePage, FetchedRange {}

type FetchPart = (conversationId: string, page: MessagePage) => Promise<FetchedPart | undefined>;

const bySeq = (a: ServerMessage, b: ServerMessage) => (a.seq ?? Infinity) - (b.seq ?? Infinity);

const lowestSeq = (messages: readonly { seq?: number | null }[]) => messages.find(hasSeq)?.seq;

/** Replies that are still written and voices without their words will change: a later fetch must bring them again. */
const isUnsettled = ({ isStreaming, transcriptStatus }: ChatMessage) =>
  isStreaming === true || transcriptStatus === 'processing';

/** The mark that a part which ends with the newest message sets. */
function settledSeq({ messages, to }: Pick<FetchedPart, 'messages' | 'to'>): number {
  const unsettled = lowestSeq(messages.filter(isUnsettled));
  return unsettled === undefined ? to : unsettled - 1;
}

const fetchNewest: FetchPart = async (conversationId, { syncedSeq = 0 }) => {
  const answer = await getMessages(conversationId);
  const messages = answer.messages.toSorted(bySeq);
  const page = normalizeMessagePage({ ...answer, messages });
  const to = messages.findLast(hasSeq)?.seq ?? 0;
  return {
    ...page,
    syncedSeq: settledSeq({ ...page, to }),
    from: answer.hasMore ? (lowestSeq(messages) ?? 0) : 0,
    // What an earlier fetch had and this one has not is gone, also at the end.
    to: Math.max(to, syncedSeq),
  };
};

const fetchNewer: FetchPart = async (conversationId, page) => {
  const { syncedSeq } = page;
  if (!syncedSeq) return fetchNewest(conversationId, page);
  const answer = await getMessages(conversationId, { afterSeq: syncedSeq });
  if (answer.messages.length === 0) return undefined;
  // More than one answer holds. Then the conversation goes on from its newest page.
  if (answer.hasMore) return fetchNewest(conversationId, page);
  const messages = answer.messages.toSorted(bySeq);
  const newest = messages.slice(-MESSAGE_CACHE_LIMIT);
  const isWhole = newest.length === messages.length;
  const fetched = normalizeMessagePage({ messages: newest, hasMore: !isWhole || page.hasMore });
  const to = newest.findLast(hasSeq)?.seq ?? syncedSeq;
  return {
    ...fetched,
    syncedSeq: settledSeq({ ...fetched, to }),
    from: isWhole ? syncedSeq + 1 : (lowestSeq(newest) ?? to),
    to,
  };
};

const fetchOlder: FetchPart = async (conversationId, page) => {
  const first = lowestSeq(page.messages);
  if (first === undefined) return undefined;
  const found: ServerMessage[] = [];
  for (let before = first; ;) {
    const answer = await getMessages(conversationId, { before, limit: OLDER_PAGE_SIZE });
    const earlier = answer.messages.filter(hasSeq).filter(({ seq }) => seq < before);
    found.push(...earlier);
    // An answer that leads no further back is the end, whatever it says: asking again would bring the same.
    const hasMore = answer.hasMore && earlier.length > 0;
    before = Math.min(before, ...earlier.map(({ seq }) => seq));
    if (hasMore && !earlier.some(isDisplayableMessage)) continue;
    return {
      ...normalizeMessagePage({ messages: found.toSorted(bySeq), hasMore }),
      from: hasMore ? before : 0,
      to: first - 1,
    };
  }
};

const fetchers = { newest: fetchNewest, newer: fetchNewer, older: fetchOlder };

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
  // The session may have ended since, or the page may begin elsewhere.
  const isWanted =
    AuthStore.getState().user?.id === userId &&
    (fetchPart !== fetchOlder || lowestSeq(now.messages) === lowestSeq(before.messages));
  if (!part || !isWanted) return now;

  const page = joinPart(now, before, part, isReconnect);
  client.setQueryData<MessagePage>(key, page);
  const { from, to, hasMore, syncedSeq } = part;
  const fetched = page.messages.filter((message) => hasSeq(message) && message.seq >= from && message.seq <= to);
  const minSeq = lowestSeq(fetched) ?? 0;
  void saveConversationMessages(
    conversationId,
    fetched.filter(({ isStreaming }) => !isStreaming),
    {
      ...(fetchPart !== fetchNewer && { minSeq, hasMore }),
      ...(syncedSeq !== undefined && { maxSeq: syncedSeq, lastSyncedAt: Date.now() }),
    },
    { from, to },
  );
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
  const isFetched = () => Boolean(client.getQueryData<MessagePage>(key)?.syncedSeq);
  const stored = isFetched() ? undefined : await loadConversationMessages(conversationId);
  return client.setQueryData<MessagePage>(key, (page) => {
    if (isFetched()) return page && withoutGap(page);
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
