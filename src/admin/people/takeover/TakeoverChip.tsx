import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';

export const TakeoverChip = ({ text, tone }: { text: string; tone?: 'default' | 'success' }) => (
  <AdminBadge variant={tone}>{text}</AdminBadge>
);
