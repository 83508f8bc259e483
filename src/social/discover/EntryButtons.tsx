import { Aperture, SquarePen } from 'lucide-react';
import type { ComponentProps } from 'react';
import type { ScopeBadge } from '#core/messages/badges.ts';
import { paths } from '#shell/navigation/paths.ts';
import { BadgeDot } from '#shell/ui/BadgeDot.tsx';
import { Button } from '#shell/ui/Button.tsx';

const EntryButton = (props: ComponentProps<'button'>) => (
  <Button variant="ghost" size="icon" aria-label={props.title} {...props} className="relative size-9 rounded-full" />
);

export const ComposeEntryButton = ({ onClick }: { onClick: () => void }) => (
  <EntryButton title="发布帖子" data-testid="feed-compose-entry" onClick={onClick}>
    <SquarePen size={20} />
  </EntryButton>
);

export const MomentsEntryButton = ({ badgeKind, onClick }: { badgeKind: ScopeBadge['kind']; onClick: () => void }) => (
  <EntryButton title="朋友圈" data-testid="discover-moments-entry" data-preload={paths.moments} onClick={onClick}>
    <Aperture size={20} />
    <BadgeDot kind={badgeKind} data-testid="discover-moments-entry-badge" className="absolute top-1.5 right-1.5" />
  </EntryButton>
);
