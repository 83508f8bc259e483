import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { unavailableReasonFromError } from '#core/messages/conversations.ts';
import { groupDetailQueryOptions, groupMembersQueryOptions } from '#core/messages/queries.ts';
import type { Conversation } from '#core/messages/types.ts';
import { buildGroupChatViewModel, type GroupConversation } from './groupConversation.ts';
import { mockGroupDetail } from './mockConversations.ts';
import { buildPrivateChatProps, type PrivateChatPageProps } from './privateConversation.ts';

/** What stands beside the conversation list. */
export type MessagesPanelState =
  | { kind: 'placeholder' | 'loading' | 'invalid' }
  | { kind: 'group-members' | 'group-chat'; groupConversation: GroupConversation }
  | { kind: 'private'; privateConversation: PrivateChatPageProps };

interface PanelInput {
  activeConversationId?: string;
  /** The list may still bring the conversation. */
  isConversationsLoading: boolean;
  isGroupMembersRoute: boolean;
  groupConversation?: GroupConversation;
  privateConversation?: PrivateChatPageProps;
}

export function resolveMessagesPanelState(input: PanelInput): MessagesPanelState {
  const { groupConversation, privateConversation } = input;
  if (!input.activeConversationId) return { kind: 'placeholder' };
  if (groupConversation) return { kind: input.isGroupMembersRoute ? 'group-members' : 'group-chat', groupConversation };
  if (privateConversation) return { kind: 'private', privateConversation };
  return { kind: input.isConversationsLoading ? 'loading' : 'invalid' };
}

interface PanelOptions {
  activeConversationId?: string;
  selectedConversation?: Conversation;
  isConversationsLoading: boolean;
  isGroupConversation: boolean;
  isGroupMembersRoute: boolean;
  isMockModeEnabled: boolean;
  currentUserId?: string;
}

/** Decides what stands beside the conversation list, and loads what a group needs beyond its entry there. */
export function useMessagesPanelState(options: PanelOptions): MessagesPanelState {
  const { activeConversationId, selectedConversation, isGroupConversation, isMockModeEnabled, currentUserId } = options;
  const groupId = isGroupConversation ? activeConversationId : undefined;
  const askedId = (!isMockModeEnabled && groupId) || '';
  const detail = useQuery(groupDetailQueryOptions(askedId));
  const members = useQuery(groupMembersQueryOptions(askedId));
  const isLoading = detail.isLoading || members.isLoading;
  const isError = detail.isLoadingError || members.isLoadingError;

  const groupConversation = useMemo(
    () =>
      groupId
        ? buildGroupChatViewModel({
            activeConversationId: groupId,
            conversation: selectedConversation,
            groupDetail: isMockModeEnabled ? mockGroupDetail : detail.data?.conversation,
            refusal: unavailableReasonFromError(detail.error),
            members: isMockModeEnabled ? [] : members.data?.members,
            currentUserId,
            isLoading,
            isError,
          })
        : undefined,
    [
      groupId,
      selectedConversation,
      isMockModeEnabled,
      detail.data,
      detail.error,
      members.data,
      isLoading,
      isError,
      currentUserId,
    ],
  );
  const privateConversation = useMemo(
    () => (selectedConversation && !isGroupConversation ? buildPrivateChatProps(selectedConversation) : undefined),
    [selectedConversation, isGroupConversation],
  );
  return resolveMessagesPanelState({ ...options, groupConversation, privateConversation });
}
