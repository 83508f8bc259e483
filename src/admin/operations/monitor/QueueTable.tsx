import { formatCount } from '#admin/frame/formats.ts';
import { AdminDataTable } from '#admin/frame/widgets/AdminDataTable.tsx';
import { type AdminColumn, useAdminTable } from '#admin/frame/widgets/useAdminTable.ts';
import type { QueueCount, QueueStatus, QueueStatusReport } from '#core/api/admin/system.ts';

const countColumn = (id: QueueCount, header: string, aboveZero: string): AdminColumn<QueueStatus> => ({
  id,
  header,
  align: 'right',
  cell: (queue) => <span className={queue[id] ? aboveZero : 'text-muted'}>{formatCount(queue[id])}</span>,
});

const COLUMNS: readonly AdminColumn<QueueStatus>[] = [
  { id: 'name', header: '队列', className: 'font-mono', cell: (queue) => queue.name },
  countColumn('waiting', '等待', 'text-warning'),
  countColumn('active', '执行中', 'text-success'),
  countColumn('delayed', '延迟', 'text-tone-info'),
  countColumn('failed', '失败', 'text-destructive font-semibold'),
  countColumn('completed', '完成', 'text-muted'),
];

export function QueueTable({ report: { queues, redis } }: { report: QueueStatusReport }) {
  const table = useAdminTable({ data: queues, columns: COLUMNS });
  return (
    <>
      <AdminDataTable table={table} />
      <p className="text-muted text-xs wrap-anywhere">
        Redis: {redis.mode} · {redis.status}
      </p>
    </>
  );
}
