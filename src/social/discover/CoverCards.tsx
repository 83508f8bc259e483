import { useEffect, useRef, type ReactNode, type Ref } from 'react';
import type { PublicGroup } from '#core/api/conversations.ts';
import { Avatar } from '#shell/ui/Avatar.tsx';
import { CachedImage } from '#shell/ui/CachedImage.tsx';
import { GroupAvatar } from '#shell/ui/GroupAvatar.tsx';
import {
  formatCompactCount,
  joinCardStats,
  masonryAspectClass,
  templateCardPreview,
  type DiscoverTemplateCard,
} from './discoverCards.ts';
import { DiscoverCardFrame, DiscoverCardStats } from './DiscoverMasonry.tsx';

interface DiscoverAgentCardProps {
  agent: DiscoverTemplateCard;
  onOpen: () => void;
  /** Called once, when half of the card has come into view. */
  onVisible?: (templateId: string) => void;
}

export function DiscoverAgentCard({ agent, onOpen, onVisible }: DiscoverAgentCardProps) {
  const { id, displayName, avatarUrl, coverUrl, isOfficial, claimCount } = agent;
  const card = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (!onVisible || !card.current) return undefined;
    const observer = new IntersectionObserver(
      (entries) => {
        if (!entries.some(({ intersectionRatio }) => intersectionRatio >= 0.5)) return;
        observer.disconnect();
        onVisible(id);
      },
      { threshold: 0.5 },
    );
    observer.observe(card.current);
    return () => observer.disconnect();
  }, [id, onVisible]);

  return (
    <DiscoverCardFrame testId={`explore-agent-card-${id}`}>
      <CoverButton
        ref={card}
        id={id}
        image={coverUrl ?? avatarUrl}
        placeholder={<Avatar name={displayName} className="size-20" />}
        stats={joinCardStats([isOfficial ? '' : '创作者', `${formatCompactCount(claimCount)} 人聊过`])}
        onClick={onOpen}
      >
        <DiscoverCardOverlay
          avatar={<Avatar src={avatarUrl} name={displayName} size="xs" loading="lazy" />}
          title={displayName}
          preview={templateCardPreview(agent)}
        />
      </CoverButton>
    </DiscoverCardFrame>
  );
}

export function DiscoverGroupCard({ conversation, onOpen }: { conversation: PublicGroup; onOpen: () => void }) {
  const { id, name = '', avatarUrl, groupAvatarMembers, ownerName, chattedCount } = conversation;
  const members = groupAvatarMembers?.map((member) => ({ src: member.avatarUrl, name: member.name }));
  const avatar = { name, members, loading: 'lazy' } as const;
  return (
    <DiscoverCardFrame testId={`explore-group-card-${id}`}>
      <CoverButton
        id={id}
        image={avatarUrl}
        placeholder={<GroupAvatar {...avatar} className="z-1 mb-6 size-22 rounded-2xl text-base md:size-28" />}
        stats={joinCardStats([ownerName?.trim() || '群主', `${formatCompactCount(chattedCount)} 人聊过`])}
        onClick={onOpen}
      >
        <DiscoverCardOverlay
          avatar={<GroupAvatar {...avatar} src={avatarUrl} size="sm" className="size-5 rounded-sm text-[6px]" />}
          title={name}
        />
      </CoverButton>
    </DiscoverCardFrame>
  );
}

interface CoverButtonProps {
  /** Decides the shape. */
  id: string;
  image?: string | null;
  placeholder: ReactNode;
  stats: string;
  onClick: () => void;
  children: ReactNode;
  ref?: Ref<HTMLButtonElement>;
}

/** The box has its size without its content, so the browser can skip that, images included, while it is out of view. */
const CoverButton = ({ id, image, placeholder, stats, children, ...button }: CoverButtonProps) => (
  <button type="button" {...button} className="group block w-full rounded-[inherit] text-left -outline-offset-2">
    <span
      className={`bg-accent-soft relative grid place-items-center [content-visibility:auto] ${masonryAspectClass(id)}`}
    >
      {image ? (
        <CachedImage
          src={image}
          alt=""
          loading="lazy"
          className="ease-glide absolute inset-0 size-full object-cover transition-transform duration-300 md:group-hover:scale-103"
        />
      ) : (
        placeholder
      )}
      {children}
    </span>
    <DiscoverCardStats text={stats} />
  </button>
);

interface DiscoverCardOverlayProps {
  avatar: ReactNode;
  title: string;
  /** Shown under a desktop's pointer. */
  preview?: string;
}

const DiscoverCardOverlay = ({ avatar, title, preview }: DiscoverCardOverlayProps) => (
  <span className="absolute inset-0 flex flex-col justify-end gap-2 p-2.5">
    <span className="from-page via-page/60 absolute inset-x-0 bottom-0 h-20 bg-linear-to-t to-transparent transition-[height] duration-240 md:group-hover:h-full" />
    <span className="bg-page/40 absolute inset-0 opacity-0 transition-opacity duration-240 max-md:hidden md:group-hover:opacity-100 md:group-hover:backdrop-blur-sm" />
    {preview && (
      <span className="text-2sm relative line-clamp-4 wrap-anywhere opacity-0 transition-opacity duration-240 group-hover:opacity-100 max-md:hidden">
        {preview}
      </span>
    )}
    <span className="relative flex items-center gap-1.5">
      <span aria-hidden="true" className="flex">
        {avatar}
      </span>
      <span className="text-2xs truncate font-semibold">{title}</span>
    </span>
  </span>
);
