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

/** Cuts a text at every place where it says what was searched for, in capitals or not: each second piece says it. */
export function splitAtMatches(text: string, query: string): string[] {
  const literal = query.trim().replace(/[.*+?^${}()|[\]\\]/g, String.raw`\$&`);
  return literal ? text.split(new RegExp(`(${literal})`, 'i')) : [text];
}
