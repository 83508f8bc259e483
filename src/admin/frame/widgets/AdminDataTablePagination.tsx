import { ChevronLeft, ChevronRight } from 'lucide-react';
import { type SubmitEvent, useState } from 'react';
import { AdminButton } from './AdminButton.tsx';
import { AdminInput } from './AdminInput.tsx';

interface PagerProps {
  page?: number;
  pageCount?: number;
  totalCount?: number;
  onPageChange?: (page: number) => void;
}

interface AdminDataTablePaginationProps extends PagerProps {
  /** A table that pages itself. For a list that the service pages, spread `usePager(…)` in its place. */
  table?: { pager: PagerProps };
  /** Past its last page such a table may ask for more rows. @reserved */
  hasNextPage?: boolean;
  /** @reserved */
  onNextPage?: () => void;
}

export function AdminDataTablePagination({ table, hasNextPage, onNextPage, ...given }: AdminDataTablePaginationProps) {
  const isControlled = given.onPageChange !== undefined;
  const { page = 1, pageCount = 1, onPageChange } = (isControlled ? given : table?.pager) ?? {};
  const total = given.totalCount ?? table?.pager.totalCount ?? 0;
  if (!onPageChange || (!isControlled && total === 0)) return null;

  const isLast = page >= pageCount;
  const canLoadMore = !isControlled && hasNextPage;
  return (
    <div className="text-muted flex flex-wrap items-center gap-x-1 gap-y-2 text-xs tabular-nums">
      <span className="mr-auto">共 {total} 条</span>
      <AdminButton
        variant="ghost"
        size="xs"
        isStep
        aria-label="上一页"
        disabled={page <= 1}
        onClick={() => onPageChange(page - 1)}
      >
        <ChevronLeft />
      </AdminButton>
      <span className="text-foreground px-1">
        {page} / {pageCount || 1}
      </span>
      <AdminButton
        variant="ghost"
        size="xs"
        isStep
        aria-label="下一页"
        disabled={isLast && !canLoadMore}
        onClick={() => (isLast ? onNextPage?.() : onPageChange(page + 1))}
      >
        <ChevronRight />
      </AdminButton>
      {pageCount > 1 && <JumpForm pageCount={pageCount} onJump={onPageChange} />}
    </div>
  );
}

function JumpForm({ pageCount, onJump }: { pageCount: number; onJump: (page: number) => void }) {
  const [text, setText] = useState('');
  function jump(event: SubmitEvent) {
    event.preventDefault();
    const page = Number.parseInt(text, 10);
    if (page >= 1 && page <= pageCount) onJump(page);
    setText('');
  }
  return (
    <form onSubmit={jump} className="ml-2">
      <label className="flex items-center gap-1.5">
        跳至
        <AdminInput
          inputMode="numeric"
          value={text}
          onChange={(event) => setText(event.target.value)}
          className="min-h-7 w-11 px-1 text-center"
        />
        页
      </label>
    </form>
  );
}
