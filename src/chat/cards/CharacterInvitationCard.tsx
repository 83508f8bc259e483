import { ChevronRight } from 'lucide-react';
import type { InvitationCard } from '#core/messages/richCards.ts';
import { characterProfilePath } from '#shell/navigation/paths.ts';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';
import { Avatar } from '#shell/ui/Avatar.tsx';

export function CharacterInvitationCard({ card }: { card: InvitationCard }) {
  const navigation = useStackNavigation();
  const { characterId, characterName, avatarUrl, tagline } = card;
  return (
    <button
      type="button"
      data-testid="character-invitation-card"
      {...navigation.linkTo(characterProfilePath(characterId))}
      className="bg-surface hover:bg-raised flex w-[88%] max-w-90 items-center gap-3 rounded-2xl border p-3 text-left transition-colors"
    >
      <Avatar src={avatarUrl} name={characterName} />
      <span className="grid min-w-0 flex-1">
        <span className="truncate font-medium">{characterName}</span>
        {tagline && <span className="text-2sm text-muted truncate">{tagline}</span>}
        <span className="text-accent text-2xs mt-0.5">点击查看角色</span>
      </span>
      <ChevronRight size={16} aria-hidden="true" className="text-faint shrink-0" />
    </button>
  );
}
