import type { ComponentProps, ReactNode } from 'react';
import { NavLink, useParams } from 'react-router';
import { adminPaths } from '#admin/frame/adminPaths.ts';
import { AdminBreadcrumb, type AdminBreadcrumbItem } from '#admin/frame/layout/AdminBreadcrumb.tsx';
import { adminButtonVariants } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminErrorState } from '#admin/frame/widgets/AdminStates.tsx';
import type { AdminLegacyCharacter } from '#core/api/admin/legacyCharacters.ts';
import { CHARACTER_CRUMBS } from '../characterForm/characterCrumbs.ts';
import { useAdminCharacter } from './legacyCharacterQueries.ts';

const SUBNAV = [
  { key: 'overview', label: '总览', pathOf: adminPaths.character },
  { key: 'assets', label: '资源', pathOf: adminPaths.characterAssets },
  { key: 'current-card', label: '当前卡', pathOf: adminPaths.characterCard },
  { key: 'versions', label: '版本', pathOf: adminPaths.characterCardVersions },
  { key: 'export', label: '导出', pathOf: adminPaths.characterExport },
];

const CharacterCardSubnav = ({ characterId }: { characterId: string }) => (
  <nav aria-label="角色页面" data-testid="admin-character-subnav" className="flex flex-wrap gap-2">
    {SUBNAV.map(({ key, label, pathOf }) => (
      <NavLink
        key={key}
        to={pathOf(characterId)}
        end={key === 'overview'}
        data-testid={`admin-character-subnav-${key}`}
        className={({ isActive }) =>
          adminButtonVariants(isActive ? {} : { variant: 'ghost', className: 'border-line' })
        }
      >
        {label}
      </NavLink>
    ))}
  </nav>
);

export const LegacyNotice = ({ workbench = '工作台页面' }: { workbench?: ReactNode }) => (
  <p className="border-warning/20 bg-warning-soft text-warning rounded-lg border px-3 py-2 text-xs">
    此页面仅适用于旧版 characters 表数据。新架构角色请使用{workbench}管理。
  </p>
);

interface LegacyCharacterPageProps extends ComponentProps<typeof AdminPage> {
  character: { id: string; name: string };
  /** What follows the character's name in the breadcrumb. */
  crumbs?: readonly AdminBreadcrumbItem[];
  notice?: ReactNode;
}

/** The frame of every page about one legacy character. */
export function LegacyCharacterPage({ character, crumbs = [], notice, children, ...header }: LegacyCharacterPageProps) {
  const { id, name } = character;
  return (
    <div className="space-y-4">
      {notice}
      <AdminPage description={name} {...header}>
        <AdminBreadcrumb items={[...CHARACTER_CRUMBS, { label: name, to: adminPaths.character(id) }, ...crumbs]} />
        <CharacterCardSubnav characterId={id} />
        {children}
      </AdminPage>
    </div>
  );
}

/** Loads the character that the URL names. */
export function WithLegacyCharacter({ children }: { children: (character: AdminLegacyCharacter) => ReactNode }) {
  const { id = '' } = useParams();
  return (
    <AdminQueryState query={useAdminCharacter(id)} notFound={<AdminErrorState message="角色不存在" />}>
      {children}
    </AdminQueryState>
  );
}
