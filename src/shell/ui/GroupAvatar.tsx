import { useState, type ComponentProps, type CSSProperties } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import type { AvatarVariants } from '#core/media/types.ts';
import { Avatar } from './Avatar.tsx';
import { CachedImage } from './CachedImage.tsx';
import { imageCacheKey } from './imageKeys.ts';

export interface GroupAvatarMember {
  src?: string | null;
  variants?: AvatarVariants | null;
  name?: string;
  gender?: string | null;
}

type GroupAvatarCell =
  | { kind: 'member'; member: GroupAvatarMember }
  | { kind: 'placeholder' }
  | { kind: 'overflow'; overflowCount: number };

interface GroupAvatarLayout {
  mode: 'icon' | 'single' | 'double' | 'grid';
  /** From left to right, then from top to bottom. */
  cells: GroupAvatarCell[];
  count: number;
}

const MAX_MEMBERS = 9;

/** Up to four cells; of more than four members the first three and how many follow. */
export function computeGroupAvatarLayout(members: readonly GroupAvatarMember[] = []): GroupAvatarLayout {
  const shown = members.filter(({ src, name }) => src || name).slice(0, MAX_MEMBERS);
  const count = shown.length;
  const cells: GroupAvatarCell[] = shown
    .slice(0, count > 4 ? 3 : 4)
    .map((member) => ({ kind: 'member' as const, member }));
  if (count === 3) cells.push({ kind: 'placeholder' });
  if (count > 4) cells.push({ kind: 'overflow', overflowCount: count - 3 });
  return { mode: (['icon', 'single', 'double'] as const)[count] ?? 'grid', cells, count };
}

const groupAvatarSizeClasses = {
  sm: 'size-8 rounded-[11px] text-[9px]',
  md: 'size-9 rounded-lg text-3xs',
  lg: 'size-10 rounded-xl text-2xs',
};

const gridClasses = { icon: '', single: '', double: 'grid-cols-2', grid: 'grid-cols-2 grid-rows-2' };

interface GroupAvatarProps {
  src?: string | null;
  name: string;
  members?: readonly GroupAvatarMember[];
  size?: keyof typeof groupAvatarSizeClasses;
  loading?: 'lazy';
  className?: string;
  style?: CSSProperties;
}

/** A group's picture; until it has one, its first members side by side. */
export function GroupAvatar({ src, name, members, size = 'md', loading, className, style }: GroupAvatarProps) {
  const [failedSrc, setFailedSrc] = useState<string>();
  const { mode, cells } = computeGroupAvatarLayout(members);
  return (
    <span
      role="img"
      aria-label={name}
      className={mergeClassNames(
        'bg-raised relative grid shrink-0 gap-px overflow-hidden border p-px',
        groupAvatarSizeClasses[size],
        gridClasses[mode],
        className,
      )}
      style={style}
    >
      {mode === 'icon' && <GroupAvatarIcon className="size-[72%]" />}
      {cells.map((cell, index) => (
        <Cell key={index} cell={cell} loading={loading} />
      ))}
      {src && src !== failedSrc && (
        <CachedImage
          imageKey={imageCacheKey(src, 'avatar')}
          src={src}
          alt={name}
          loading={loading}
          onError={() => setFailedSrc(src)}
          className="absolute inset-0 size-full object-cover"
        />
      )}
    </span>
  );
}

function Cell({ cell, loading }: { cell: GroupAvatarCell; loading?: 'lazy' }) {
  if (cell.kind === 'member')
    return (
      <Avatar
        {...cell.member}
        name={cell.member.name || '群成员'}
        loading={loading}
        className="size-full rounded-xs border-0"
      />
    );
  return (
    <span className="bg-line/60 text-muted grid place-items-center rounded-xs leading-none font-medium">
      {cell.kind === 'overflow' ? `+${cell.overflowCount}` : <GroupAvatarIcon className="size-[56%]" />}
    </span>
  );
}

const GroupAvatarIcon = ({ className, ...props }: ComponentProps<'svg'>) => (
  <svg
    viewBox="0 0 48 48"
    fill="none"
    stroke="currentColor"
    strokeWidth={2.6}
    strokeLinecap="round"
    strokeLinejoin="round"
    aria-hidden="true"
    {...props}
    className={mergeClassNames('text-faint place-self-center', className)}
  >
    <circle cx="18" cy="18" r="6.5" fill="currentColor" fillOpacity={0.14} />
    <path d="M6 37c0-6.6 5.2-11 12-11s12 4.4 12 11" />
    <circle cx="33" cy="20" r="5" fill="currentColor" fillOpacity={0.14} />
    <path d="M33.5 28c5 0 8.5 3.4 8.5 8.5" />
  </svg>
);
