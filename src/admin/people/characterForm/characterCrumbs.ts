import { adminPaths } from '#admin/frame/adminPaths.ts';

/** How the breadcrumb of every page about one character begins. */
export const CHARACTER_CRUMBS = [
  { label: '管理后台', to: adminPaths.dashboard },
  { label: '角色管理', to: adminPaths.characters },
];
