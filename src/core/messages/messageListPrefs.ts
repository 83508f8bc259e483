import { persistedStore } from '#core/device/persistedStore.ts';
import { storageKeys } from '#core/device/storageKeys.ts';
import { fieldsOf, optionalNumber, texts } from '#core/lib/read.ts';
import { shape } from '#core/lib/shape.ts';

/** What a user has made of the conversation list on this device. No conversation is in both lists. */
const readPrefs = shape({
  hiddenConversationIds: texts,
  /** The last message that a hidden conversation had: a later one brings it back. */
  hiddenUpTo: (value) =>
    Object.fromEntries(Object.entries(fieldsOf(value)).map(([id, seq]) => [id, optionalNumber(seq)])),
  /** The most recently pinned first. */
  pinnedConversationIds: texts,
});
export type MessageListPrefs = ReturnType<typeof readPrefs>;

interface MessageListPrefsState {
  preferencesByUserId: Readonly<Record<string, MessageListPrefs>>;
  hideConversation: (userId: string, conversationId: string, lastMessageSeq?: number | null) => void;
  showConversation: (userId: string, conversationId: string) => void;
  togglePinnedConversation: (userId: string, conversationId: string) => void;
  getPreferencesForUser: (userId?: string | null) => MessageListPrefs;
}

export const defaultMessageListPrefs = readPrefs({});

const without = (ids: readonly string[], id: string) => ids.filter((other) => other !== id);

export const MessageListPrefsStore = persistedStore<MessageListPrefsState>(
  (set, get) => {
    const change = (userId: string, update: (prefs: MessageListPrefs) => MessageListPrefs) =>
      set(({ preferencesByUserId, getPreferencesForUser }) => ({
        preferencesByUserId: { ...preferencesByUserId, [userId]: update(getPreferencesForUser(userId)) },
      }));
    return {
      preferencesByUserId: {},
      hideConversation: (userId, id, lastMessageSeq) =>
        change(userId, ({ hiddenConversationIds: hidden, hiddenUpTo, pinnedConversationIds: pinned }) => ({
          hiddenConversationIds: [...without(hidden, id), id],
          hiddenUpTo: { ...hiddenUpTo, [id]: lastMessageSeq ?? undefined },
          pinnedConversationIds: without(pinned, id),
        })),
      showConversation: (userId, id) =>
        change(userId, (prefs) => ({ ...prefs, hiddenConversationIds: without(prefs.hiddenConversationIds, id) })),
      togglePinnedConversation: (userId, id) =>
        change(userId, ({ hiddenConversationIds: hidden, pinnedConversationIds: pinned, hiddenUpTo }) => ({
          hiddenConversationIds: without(hidden, id),
          hiddenUpTo,
          pinnedConversationIds: pinned.includes(id) ? without(pinned, id) : [id, ...pinned],
        })),
      getPreferencesForUser: (userId) => get().preferencesByUserId[userId ?? ''] ?? defaultMessageListPrefs,
    };
  },
  {
    key: storageKeys.messageListPrefsStore,
    syncsTabs: true,
    keep: ({ preferencesByUserId }) => ({ preferencesByUserId }),
    restore: ({ preferencesByUserId: stored }) => ({
      preferencesByUserId: Object.fromEntries(
        Object.entries(fieldsOf(stored)).map(([userId, prefs]) => [userId, readPrefs(prefs)]),
      ),
    }),
  },
);
