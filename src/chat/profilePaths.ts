/** The page of a character. */
export const characterProfilePath = (characterId: string): string => `/p/character/${encodeURIComponent(characterId)}`;

/** The page of whoever sent a message; one's own is the profile. */
export function senderProfilePath(
  { kind, id }: { kind: string; id: string },
  { currentUserId }: { currentUserId?: string | null } = {},
): string {
  if (kind !== 'user') return characterProfilePath(id);
  return id === currentUserId ? '/profile' : `/p/user/${encodeURIComponent(id)}`;
}
