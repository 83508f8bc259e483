import type { ReactNode } from 'react';
import { cutText, inline } from '#chat/bubble/text/pieces.ts';
import type { MessageSearchHit } from '#core/api/conversations.ts';

interface Names {
  currentUserId?: string;
  /** The members of a group by each id that a message may name. */
  memberNameMap?: ReadonlyMap<string, string>;
  agentName?: string;
}

/** Who said what was found. */
export function searchResultSenderLabel(hit: MessageSearchHit, names: Names): string {
  const { senderId = '', senderName } = hit;
  const memberName = names.memberNameMap?.get(senderId);
  if (hit.senderType !== 'user') return senderName || memberName || names.agentName || '角色';
  return senderId && senderId === names.currentUserId ? '我' : senderName || memberName || '用户';
}

/** Marks every place where a text says what was searched for, in capitals or not. */
export function highlightSearchMatch(text: string, query: string): ReactNode {
  const literal = query.trim().replace(/[.*+?^${}()|[\]\\]/g, String.raw`\$&`);
  if (!literal) return text;
  const mark = ([found]: RegExpMatchArray) => <mark className="bg-accent-soft text-accent rounded-xs">{found}</mark>;
  return inline(cutText(text, new RegExp(literal, 'gi'), mark));
}
