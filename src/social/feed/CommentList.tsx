import { useI18n } from '#shell/i18n/useI18n.ts';
import { QueryState } from '#shell/ui/QueryState.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { formatPostTime } from '#shell/ui/times.ts';
import type { FeedAuthorType } from './feedViews.ts';
import { AuthorAvatar, AuthorName } from './PostParts.tsx';
import type { PostComments } from './usePostActions.ts';

interface CommentListProps {
  comments: PostComments;
  onAuthorClick?: (authorId: string, authorType: FeedAuthorType) => void;
  rowClassName: string;
}

export function CommentList({ comments, onAuthorClick, rowClassName }: CommentListProps) {
  const { community } = useI18n();
  return (
    <QueryState
      query={comments}
      isEmpty={(list) => list.length === 0}
      empty={<p className="text-muted py-8 text-center text-sm">{community.no_comments}</p>}
    >
      {(list) => (
        <ul className="flex flex-col gap-2">
          {list.map(({ id, author, authorId, authorType, content, createdAt, isSending }) => {
            const openAuthor = onAuthorClick && (() => onAuthorClick(authorId, authorType));
            return (
              <li key={id} className={`flex items-start gap-3 ${rowClassName}`}>
                <AuthorAvatar author={author} size="sm" onClick={openAuthor} />
                <div className="min-w-0 flex-1">
                  <div className="flex items-baseline justify-between gap-2">
                    <AuthorName author={author} onClick={openAuthor} className="text-2sm text-muted" />
                    {isSending ? (
                      <Spinner size={12} aria-hidden="true" className="text-muted shrink-0 self-center" />
                    ) : (
                      <time className="text-2xs text-muted shrink-0 tabular-nums">{formatPostTime(createdAt)}</time>
                    )}
                  </div>
                  <p className="text-md wrap-anywhere whitespace-pre-wrap">{content}</p>
                </div>
              </li>
            );
          })}
        </ul>
      )}
    </QueryState>
  );
}
