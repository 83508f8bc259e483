import { useState } from 'react';
import { ChatMessageList } from '#chat/list/ChatMessageList.tsx';
import type { ChatMessageListProps } from '#chat/list/types.ts';
import { useChatMessages } from '#chat/send/useChatMessages.ts';
import { useLoadOlderMessages } from '#core/messages/queries.ts';
import type { ChatMessage } from '#core/messages/types.ts';
import { ConfirmDialog } from '#shell/overlays/ConfirmDialog.tsx';
import { PageSpinner } from '#shell/ui/Spinner.tsx';
import { copyMessages } from './copyMessages.ts';
import { HistoryError } from './HistoryError.tsx';
import type { ConversationHistory } from './useConversationHistory.ts';

export interface ConversationMessagesProps extends ChatMessageListProps {
  conversationId: string;
  history: ConversationHistory;
  /** Whose name stands before a message that is copied. */
  speakerOf: (message: ChatMessage) => string;
  onSent?: () => void;
  onSendError: (error: unknown) => void;
  /** Shows a short message. */
  onNotice: (message: string) => void;
}

/** The messages of an open conversation: they can be paged back, sent again and copied. */
export function ConversationMessages(props: ConversationMessagesProps) {
  const { conversationId, history, speakerOf, onSent, onSendError, onNotice, ...list } = props;
  const { loadOlder, isLoading, hasMore } = useLoadOlderMessages(conversationId);
  const { retryMessage } = useChatMessages(conversationId);
  const [retryTarget, setRetryTarget] = useState<string | null>(null);

  const retry = () => {
    setRetryTarget(null);
    if (retryTarget) retryMessage(retryTarget).then(onSent, onSendError);
  };

  if (!history.isLoaded)
    return <PageSpinner data-testid={list.mode === 'group' ? 'group-chat-msg-loading' : undefined} />;
  return (
    <>
      {history.isError && <HistoryError onRetry={history.refetch} />}
      <ChatMessageList
        {...list}
        isHistoryHydrating={history.isHydrating}
        conversationIdOverride={conversationId}
        hasMore={hasMore}
        isLoadingOlder={isLoading}
        onLoadOlder={loadOlder}
        onRetryFailedMessage={setRetryTarget}
        onShareMessages={(chosen) => copyMessages(chosen, speakerOf, onNotice)}
      />
      <ConfirmDialog
        isOpen={retryTarget !== null}
        onClose={() => setRetryTarget(null)}
        onConfirm={retry}
        title="重新发送这条消息？"
        description="这条消息仍保留在本地，确认后会再次尝试发送到远端。"
        confirmLabel="重新发送"
        cancelLabel="取消"
        confirmTestId="chat-retry-message-confirm-btn"
        cancelTestId="chat-retry-message-cancel-btn"
      />
    </>
  );
}
