import { useDraft } from '#chat/send/drafts.ts';
import type { TakeoverConversation } from '#core/api/admin/takeover.ts';

function candidatesOf({ type, members, character }: TakeoverConversation): string[] {
  if (type === 'group' && members.length > 0) return members.map(({ characterId }) => characterId);
  return character ? [character.id] : [];
}

/**
 * In whose name staff write. It is kept as the text is, which would else go out in another's name; once that member is
 * gone, staff have to choose again.
 */
export function useActingCharacter(conversation: TakeoverConversation | undefined) {
  const [chosenId, choose] = useDraft(`takeover as:${conversation?.id}`);
  const candidates = conversation ? candidatesOf(conversation) : [];
  const characterId = chosenId ? candidates.find((id) => id === chosenId) : candidates[0];
  return [characterId ?? null, choose] as const;
}
