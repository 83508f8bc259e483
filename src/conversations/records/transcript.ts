import { getMessages } from '#core/api/conversations.ts';
import { hasSeq } from '#core/messages/model.ts';
import { placeholderFor } from '#core/messages/preview.ts';
import type { ServerMessage } from '#core/messages/types.ts';
import { formatTranscriptTime } from '#shell/ui/times.ts';

const WECHAT_TRANSCRIPT_PAGE_SIZE = 50;
const MAX_PAGES = 40;

/** The messages of a conversation as the service has them, oldest first; of a very long one the newest 2,000. */
export async function fetchWechatTranscript(conversationId: string): Promise<ServerMessage[]> {
  const found: ServerMessage[] = [];
  let before: number | undefined;
  for (let page = 0; page < MAX_PAGES; page++) {
    const answer = await getMessages(conversationId, { before, limit: WECHAT_TRANSCRIPT_PAGE_SIZE });
    found.push(...answer.messages);
    const seqs = answer.messages.filter(hasSeq).map(({ seq }) => seq);
    if (!answer.hasMore || seqs.length === 0) break;
    before = Math.min(...seqs);
  }
  const timeOf = ({ createdAt = '' }: ServerMessage) => Date.parse(createdAt);
  return found.toSorted((a, b) => (hasSeq(a) && hasSeq(b) && a.seq !== b.seq ? a.seq - b.seq : timeOf(a) - timeOf(b)));
}

function transcriptPreviewText({ recalled, content = '', contentType }: ServerMessage): string {
  if (recalled) return '[已撤回]';
  return content.trim() ? content : (placeholderFor(contentType) ?? `[${contentType || '消息'}]`);
}

/** A conversation as a text to keep. `name` is whom the user talks with. */
export function buildWechatTranscriptText(name: string, messages: readonly ServerMessage[]): string {
  const lines = messages.map((message) => {
    const { sender, senderName, senderType, createdAt } = message;
    const speaker = sender?.displayName || senderName || (senderType === 'user' ? '用户' : name);
    return `[${formatTranscriptTime(createdAt)}] ${speaker}：${transcriptPreviewText(message)}`;
  });
  return [`# ${name} · 微信记录`, `导出时间: ${new Date().toISOString()}`, '', ...lines].join('\n');
}
