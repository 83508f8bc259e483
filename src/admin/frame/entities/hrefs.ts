import { type Query, queryString } from '#core/lib/path.ts';
import { adminPaths } from '../adminPaths.ts';

/** The path with those parameters that have a value; 0 and false are values. */
export function withQueryParams(path: string, params: Query = {}): string {
  const filled = Object.entries(params).filter(([, value]) => value !== null && value !== '');
  return path + queryString(Object.fromEntries(filled));
}

/** The parts of an id like "a/b", if there are exactly `count` and none is empty. */
export function splitCompositeId(id: string, count: number): string[] | null {
  const parts = id.split('/');
  return parts.length === count && !parts.includes('') ? parts : null;
}

/** The page of a conversation's messages names the user only in its breadcrumb. */
export const UNKNOWN_USER = '_';

export function getAdminConversationHref(
  conversationId: string,
  userId = UNKNOWN_USER,
  { traceId, messageId }: { traceId?: string | null; messageId?: string | null } = {},
): string {
  return withQueryParams(adminPaths.conversationMessages(userId, conversationId), { trace: traceId, messageId });
}
