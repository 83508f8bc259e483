import type { MessageListPrefs } from '#conversations/list/messageListPrefs.ts';
import type { Conversation } from '#core/messages/types.ts';

/** Sessions beside the main one open from their conversation and are not listed. */
export const filterMainSessions = (list: readonly Conversation[]): Conversation[] =>
  list.filter(({ sessionKind }) => sessionKind === 'main');

/** Without what the user has hidden, pinned ones first. */
export function applyListPreferences(
  list: readonly Conversation[],
  { hiddenConversationIds: hidden, pinnedConversationIds: pinned }: MessageListPrefs,
): Conversation[] {
  const shown = list.filter(({ id }) => !hidden.includes(id));
  return [
    ...pinned.flatMap((pinnedId) => shown.find(({ id }) => id === pinnedId) ?? []),
    ...shown.filter(({ id }) => !pinned.includes(id)),
  ];
}

/** Puts a conversation that has just been made first. The list itself when there is nothing to move. */
export function promoteConversation<L extends readonly Conversation[]>(
  list: L,
  id?: string | null,
): L | Conversation[] {
  const promoted = list.findIndex((conversation) => conversation.id === id);
  const conversation = list[promoted];
  return conversation && promoted > 0 ? [conversation, ...list.filter((other) => other !== conversation)] : list;
}

interface OpenConversation {
  activeConversationId?: string;
  selectedConversation?: Conversation;
  visibleConversations: readonly Conversation[];
}

/** The open conversation when it is a session that the list does not show. */
export function findDetachedSessionConversation(open: OpenConversation): Conversation | undefined {
  const { activeConversationId: id, selectedConversation: selected, visibleConversations } = open;
  const isDetached = id && selected?.id === id && selected.sessionKind !== 'main';
  return isDetached && !visibleConversations.some((conversation) => conversation.id === id) ? selected : undefined;
}
