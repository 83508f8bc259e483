import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';

export function ClassificationStatusBadge({ status }: { status: string | undefined }) {
  if (status === 'classified') return <AdminBadge variant="success">已分类</AdminBadge>;
  return <AdminBadge variant="warning">{status === 'stale' ? '待补齐' : '待分类'}</AdminBadge>;
}
