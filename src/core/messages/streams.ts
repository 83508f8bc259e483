import { changeMessageIn, flattenStructuredContent, hasSeq, upsertMessage } from './model.ts';
import type { ChatMessage, MessagePage, MessagePart, MessageSender, ToolCall } from './types.ts';

/** What is known of a reply while it comes in; `id` names the stream. */
export interface StreamedReply {
  id: string;
  /** The whole text so far. */
  content: string;
  timestamp: string;
  seq?: number | null;
  contentType?: string;
  fileId?: string;
  parts?: MessagePart[] | null;
  imageWidth?: number;
  imageHeight?: number;
  transcriptStatus?: string | null;
  sender?: MessageSender;
  senderId?: string;
  senderName?: string;
}

const replyMessage = ({ content, contentType = 'text', ...reply }: StreamedReply): ChatMessage => ({
  ...reply,
  clientMsgId: null,
  role: 'agent',
  content: flattenStructuredContent(content, contentType),
  contentType,
});

export const applyStreamChunk = (page: MessagePage | undefined, chunk: StreamedReply): MessagePage =>
  upsertMessage(page, { ...replyMessage(chunk), isStreaming: true });

/** The finished reply, under its stored id. That of its stream stays as `localMessageId`, so both lead to it. */
export const completedReply = ({ persistedId, ...reply }: StreamedReply & { persistedId?: string }): ChatMessage => ({
  ...replyMessage(reply),
  isStreaming: false,
  ...(persistedId && persistedId !== reply.id && { id: persistedId, localMessageId: reply.id }),
});

/** Adds a tool call to a message, or updates it. A version with a lower `seq` comes late and is ignored. */
export const upsertToolCall = <P extends MessagePage | undefined>(page: P, messageId: string, call: ToolCall): P =>
  changeMessageIn(page, messageId, (message) => {
    const calls = message.toolCalls ?? [];
    const known = calls.find(({ id }) => id === call.id);
    if (!known) return { ...message, toolCalls: [...calls, call] };
    if (hasSeq(known) && hasSeq(call) && call.seq < known.seq) return message;
    return { ...message, toolCalls: calls.with(calls.indexOf(known), call) };
  });
