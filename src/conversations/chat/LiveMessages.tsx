import { useEffect } from 'react';
import { useMarkConversationRead } from '#chat/composer/readReceipts.ts';
import { useLoadedMessages } from '#chat/send/useChatMessages.ts';
import { useStreamedVoicePlayback } from '#chat/voice/useStreamedVoicePlayback.ts';
import { ChatRuntimeStore } from '#core/status/chatRuntime.ts';

interface LiveMessagesProps {
  conversationId: string;
  isMessagesLoaded: boolean;
  isReadReceiptEnabled: boolean;
}

/**
 * Follows the messages of the open conversation: tells the service what has been read, lets a voice be heard while it
 * comes in, and takes up a reply that was being written before the page opened. Renders nothing, so that a reply that
 * streams in renders only itself.
 */
export function LiveMessages({ conversationId, isMessagesLoaded, isReadReceiptEnabled }: LiveMessagesProps) {
  useStreamedVoicePlayback(conversationId);
  const messages = useLoadedMessages(conversationId);
  useMarkConversationRead({ conversationId, messages, isMessagesLoaded, enabled: isReadReceiptEnabled });

  const streamingId = messages.findLast(({ role, isStreaming }) => role === 'agent' && isStreaming)?.id;
  useEffect(() => {
    if (!streamingId || !isMessagesLoaded) return;
    const runtime = ChatRuntimeStore.getState();
    runtime.appendStreamDeltaToConversation(conversationId, streamingId);
    runtime.setIsAiThinkingForConversation(conversationId, true);
  }, [conversationId, streamingId, isMessagesLoaded]);
  return null;
}
