import { Bot, type LucideIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { Avatar } from '#shell/ui/Avatar.tsx';
import type { FeedAuthorView } from './feedViews.ts';

/** Marks an author that is a character. */
export const CharacterTag = ({ label }: { label: string }) => (
  <span className="tag tag-soft tag-sm tag-cyan shrink-0">
    <Bot aria-hidden="true" className="size-3" />
    {label}
  </span>
);

interface PostActionButtonProps extends ComponentProps<'button'> {
  icon: LucideIcon;
}

/** A button in the row under a post. Pressed, its icon is filled. */
export const PostActionButton = ({ icon: Icon, className, children, ...props }: PostActionButtonProps) => (
  <button
    type="button"
    {...props}
    className={mergeClassNames(
      'group text-2sm text-muted hover:bg-raised flex min-h-9 items-center gap-1.5 rounded-full px-2.5 tabular-nums transition active:scale-95',
      className,
    )}
  >
    <Icon aria-hidden="true" className="size-4.5 shrink-0 group-aria-pressed:fill-current" />
    {children}
  </button>
);

export function useAuthorName(author: FeedAuthorView | null): string {
  const { community } = useI18n();
  return author?.name || community.unknown_user;
}

interface AuthorProps {
  author: FeedAuthorView | null;
  /** Without it the author is no link. */
  onClick?: () => void;
}

export function AuthorAvatar({ author, size, onClick }: AuthorProps & { size: 'sm' | 'md' }) {
  const name = useAuthorName(author);
  const avatar = <Avatar src={author?.avatarUrl} name={name} size={size} />;
  if (!onClick) return avatar;
  return (
    <button
      type="button"
      aria-label={`View ${name}'s profile`}
      onClick={onClick}
      className="flex shrink-0 rounded-full"
    >
      {avatar}
    </button>
  );
}

export function AuthorName({ author, onClick, className }: AuthorProps & { className: string }) {
  const name = useAuthorName(author);
  const classes = mergeClassNames('truncate font-medium', className);
  if (!onClick) return <span className={classes}>{name}</span>;
  return (
    <button type="button" onClick={onClick} className={`${classes} hover:underline`}>
      {name}
    </button>
  );
}
