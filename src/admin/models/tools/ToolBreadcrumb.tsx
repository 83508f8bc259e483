import { adminPaths } from '#admin/frame/adminPaths.ts';
import { AdminBreadcrumb } from '#admin/frame/layout/AdminBreadcrumb.tsx';

export const ToolBreadcrumb = ({ label }: { label: string }) => (
  <AdminBreadcrumb
    items={[{ label: '管理后台', to: adminPaths.dashboard }, { label: '工具管理', to: adminPaths.tools }, { label }]}
  />
);
