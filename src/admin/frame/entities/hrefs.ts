import { type Query, queryText } from '#core/lib/path.ts';
import { adminPaths } from '../adminPaths.ts';

/** The path with those parameters that have a value; 0 and false are values. */
export function withQueryParams(path: string, params: Query = {}): string {
  const filled = Object.entries(params).filter(([, value]) => value !== null && value !== '');
  return path + queryText(Object.fromEntries(filled));
}

/** The parts of an id like "a/b", if there are exactly `count` and none is empty. */
export function splitCompositeId(id: string, count: number): string[] | null {
  const parts = id.split('/');
  return parts.length === count && !parts.includes('') ? parts : null;
}

/** The page needs the user only for its breadcrumb, so "_" serves where none is known. */
export function getAdminConversationHref(
  conversationId: string,
  userId = '_',
  { traceId, messageId }: { traceId?: string | null; messageId?: string | null } = {},
): string {
  return withQueryParams(adminPaths.conversationMessages(userId, conversationId), { trace: traceId, messageId });
}
