import type { ChatMessage } from '#core/messages/types.ts';

/** Whether a reply has come in on this device word by word. Its words then stay where they were read. */
export const wasWatched = ({ role, localMessageId, isStreaming }: ChatMessage): boolean =>
  role === 'agent' && (Boolean(localMessageId) || isStreaming !== undefined);
