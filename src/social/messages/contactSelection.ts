/** The contact whose details a desktop shows beside the contacts. It stands in the address of the page. */
export type ContactSelection =
  | { kind: 'ai'; conversationId: string; characterId: string }
  | { kind: 'real'; conversationId: string }
  /** One of the user's own characters, with or without a conversation; only links name it. */
  | { kind: 'mine'; characterId: string };

export function readContactSelection(query: URLSearchParams): ContactSelection | undefined {
  const kind = query.get('contactKind');
  const characterId = query.get('characterId');
  const conversationId = query.get('conversationId');
  if (kind === 'ai' && conversationId && characterId) return { kind, conversationId, characterId };
  if (kind === 'real' && conversationId) return { kind, conversationId };
  return kind === 'mine' && characterId ? { kind, characterId } : undefined;
}

/** The page's query with this contact chosen, or none. */
export function withContactSelection(query: URLSearchParams, selection?: ContactSelection): URLSearchParams {
  const { kind: contactKind, ...ids } = selection ?? {};
  const others = [...query].filter(([name]) => !['contactKind', 'characterId', 'conversationId'].includes(name));
  return new URLSearchParams({
    ...Object.fromEntries(others),
    view: 'contacts',
    ...(contactKind && { contactKind }),
    ...ids,
  });
}
