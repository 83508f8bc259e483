import type { QueryClient } from '@tanstack/react-query';
import {
  deleteConversationMessage,
  postConversationMessage,
  recallConversationMessage,
} from '#core/api/conversations.ts';
import { sleep } from '#core/lib/async.ts';
import { changeMessage, dropMessages, recallMessage, receiveMessage } from '#core/messages/intake.ts';
import { findMessage, hasSeq, normalizeChatMessage, upsertMessage } from '#core/messages/model.ts';
import { getCachedMessages, updateCachedMessages } from '#core/messages/queries.ts';
import type { ChatMessage, ServerMessage } from '#core/messages/types.ts';
import { realtimeSocket } from '#core/realtime/socket.ts';
import { onLocalDataWipe } from '#core/session/logout.ts';
import { ChatRuntimeStore } from '#core/status/chatRuntime.ts';
import {
  buildOutboxEntry,
  listOutboxEntries,
  type OutboxEntry,
  outboxEntryToMessage,
  removeOutboxEntry,
  saveOutboxEntry,
  updateOutboxEntry,
} from './outbox.ts';
import { isServerMessageId, MessageSendFailedError, type OutgoingPayload } from './payload.ts';
import { pollRepliesWithoutSocket } from './replyPoll.ts';

const SENDING_STATE_DELAY_MS = 1000;
const MAX_SEND_RETRIES = 2;
/** An attempt that takes longer has failed. To repeat it is safe: the service knows a message by its local id. */
const ATTEMPT_TIMEOUT_MS = 15_000;

interface RunningSend {
  /** The message as the service has it; undefined when it was withdrawn before it got there. */
  stored: Promise<ChatMessage | undefined>;
  isWithdrawn: boolean;
}

/** The sends of this page, by local id. */
const running = new Map<string, RunningSend>();
onLocalDataWipe(() => running.clear());

// Each send holds a lock, which the browser lets go with the tab: so every tab knows which ones still run somewhere.
const locks = (): LockManager | undefined => navigator.locks;
const lockName = (localMessageId: string) => `vesk-send:${localMessageId}`;

async function lockedSends(): Promise<Set<string | undefined>> {
  const state = await locks()
    ?.query()
    .catch(() => undefined);
  return new Set(state?.held?.map(({ name }) => name));
}

/** The last post of each conversation. */
const lastPosts = new Map<string, Promise<unknown>>();

/** Messages go out one after the other, so that they are stored as they were written; but none waits for long. */
function inTurn<T>(conversationId: string, post: () => Promise<T>): Promise<T> {
  const before = lastPosts.get(conversationId);
  const result = Promise.race([before, before && sleep(ATTEMPT_TIMEOUT_MS)]).then(post);
  lastPosts.set(
    conversationId,
    result.catch(() => {}),
  );
  return result;
}

/** The message of an entry, if the service has it: the live connection may have brought it before any answer. */
function findArrived(client: QueryClient, entry: OutboxEntry): ChatMessage | undefined {
  const message = findMessage(getCachedMessages(client, entry.conversationId), entry.localMessageId);
  return message && hasSeq(message) ? message : undefined;
}

const untilArrived = (client: QueryClient, entry: OutboxEntry, signal: AbortSignal): Promise<ChatMessage> =>
  new Promise((resolve) => {
    const stop = client.getQueryCache().subscribe(() => {
      const arrived = findArrived(client, entry);
      if (arrived) resolve(arrived);
    });
    signal.addEventListener('abort', stop);
  });

const confirmedMessage = (message: ServerMessage, localMessageId: string): ChatMessage => ({
  ...normalizeChatMessage(message),
  role: 'user',
  clientMsgId: message.clientMsgId ?? localMessageId,
  localMessageId,
  sendStatus: 'sent',
  sendAttemptCount: 0,
  lastSendError: null,
});

async function post(client: QueryClient, entry: OutboxEntry): Promise<ChatMessage | undefined> {
  const { localMessageId: clientMsgId, conversationId, payload } = entry;
  const { localPreviewText: _, ...content } = payload;
  for (let retries = 0; ; retries++) {
    const send = running.get(clientMsgId);
    // Withdrawn; or signed out, and whoever comes next must not send it.
    if (!send || send.isWithdrawn) return undefined;
    const end = new AbortController();
    try {
      const signal = AbortSignal.timeout(ATTEMPT_TIMEOUT_MS);
      const answer = postConversationMessage(conversationId, { ...content, clientMsgId }, { signal });
      const confirmed = answer.then(({ message }) => confirmedMessage(message, clientMsgId));
      return await Promise.race([confirmed, untilArrived(client, entry, end.signal)]);
    } catch (error) {
      const arrived = findArrived(client, entry);
      if (arrived) return arrived;
      if (retries === MAX_SEND_RETRIES) throw new MessageSendFailedError(error, retries);
    } finally {
      end.abort();
    }
  }
}

/** Shows how far a message has come, unless it has arrived meanwhile. */
function noteProgress(client: QueryClient, entry: OutboxEntry, progress: Partial<OutboxEntry>): void {
  if (findArrived(client, entry)) return;
  updateOutboxEntry(entry.localMessageId, progress);
  const { sendStatus, sendAttemptCount, lastSendError } = outboxEntryToMessage({ ...entry, ...progress });
  const fields = { sendStatus, sendAttemptCount, lastSendError };
  changeMessage(client, entry.conversationId, entry.localMessageId, fields);
}

async function deliver(client: QueryClient, entry: OutboxEntry): Promise<ChatMessage | undefined> {
  const { localMessageId, conversationId } = entry;
  const takesLong = setTimeout(() => noteProgress(client, entry, { sendStatus: 'sending' }), SENDING_STATE_DELAY_MS);
  try {
    const stored = await inTurn(conversationId, () => post(client, entry));
    removeOutboxEntry(localMessageId);
    const send = running.get(localMessageId);
    if (!stored || !send || send.isWithdrawn) return stored;
    receiveMessage(client, conversationId, stored);
    if (!realtimeSocket.isConnected && hasSeq(stored))
      void pollRepliesWithoutSocket(client, conversationId, stored.seq);
    return stored;
  } catch (error) {
    ChatRuntimeStore.getState().setIsAiThinkingForConversation(conversationId, false);
    if (running.get(localMessageId)?.isWithdrawn) return undefined;
    const { message, retryCount } = error as MessageSendFailedError;
    noteProgress(client, entry, { sendStatus: 'failed', retryCount, lastError: message });
    throw error;
  } finally {
    clearTimeout(takesLong);
    running.delete(localMessageId);
  }
}

/**
 * Shows a message at once, keeps it on the device and sends it. Fails when all attempts have; the message then stands
 * in the list as failed, and to send it again under the same local id is safe at any time.
 */
export function sendMessage(
  client: QueryClient,
  conversationId: string,
  payload: OutgoingPayload,
  createdAt?: string,
): Promise<ChatMessage | undefined> {
  const known = running.get(payload.localMessageId);
  if (known) return known.stored;

  const entry = buildOutboxEntry(conversationId, payload, createdAt);
  saveOutboxEntry(entry);
  ChatRuntimeStore.getState().setIsAiThinkingForConversation(conversationId, true);
  receiveMessage(client, conversationId, outboxEntryToMessage(entry));

  const stored = deliver(client, entry);
  running.set(entry.localMessageId, { stored, isWithdrawn: false });
  void locks()?.request(lockName(entry.localMessageId), { mode: 'shared' }, () => stored.catch(() => {}));
  return stored;
}

/**
 * Puts the unsent messages of a conversation into its page. Those that nothing sends any more can be retried. Call it
 * when a conversation is opened, after what the device holds of it has been read.
 */
export async function restoreUnsentMessages(client: QueryClient, conversationId: string): Promise<void> {
  const locked = await lockedSends();
  for (const entry of listOutboxEntries(conversationId)) {
    const { localMessageId } = entry;
    const runs = running.has(localMessageId);
    if (findArrived(client, entry)) {
      removeOutboxEntry(localMessageId);
    } else if (runs || !locked.has(lockName(localMessageId))) {
      const shown = runs ? entry : { ...entry, sendStatus: 'failed' as const };
      if (shown.sendStatus !== entry.sendStatus) saveOutboxEntry(shown);
      updateCachedMessages(client, conversationId, (page) => upsertMessage(page, outboxEntryToMessage(shown)));
    }
    // What another tab is sending comes in like any other message.
  }
}

const withdrawals = {
  recall: { request: recallConversationMessage, apply: recallMessage },
  delete: {
    request: deleteConversationMessage,
    apply: (client: QueryClient, conversationId: string, messageId: string) =>
      dropMessages(client, conversationId, [messageId]),
  },
};

/** Recalls a message, or deletes it for this user. One that is still on its way goes as soon as it has arrived. */
export async function withdrawMessage(
  client: QueryClient,
  conversationId: string,
  messageId: string,
  how: keyof typeof withdrawals,
): Promise<void> {
  const { request, apply } = withdrawals[how];
  const withdrawStored = async (storedId: string) => {
    await request(conversationId, storedId);
    apply(client, conversationId, storedId);
  };
  // A menu may have been opened while the message still had its local id.
  const id = findMessage(getCachedMessages(client, conversationId), messageId)?.id ?? messageId;
  if (isServerMessageId(id)) return withdrawStored(id);

  removeOutboxEntry(id);
  dropMessages(client, conversationId, [id]);
  const send = running.get(id);
  if (!send) return;
  send.isWithdrawn = true;
  void send.stored.then(async (stored) => {
    // If it can't be taken back, it is there for everybody else: then it is shown here, too.
    if (stored) await withdrawStored(stored.id).catch(() => receiveMessage(client, conversationId, stored));
  });
}
