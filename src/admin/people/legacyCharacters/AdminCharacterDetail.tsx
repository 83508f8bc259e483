import { Download, FileText, History, Image, Upload } from 'lucide-react';
import { Link } from 'react-router';
import { adminPaths } from '#admin/frame/adminPaths.ts';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import type { AdminLegacyCharacter } from '#core/api/admin/legacyCharacters.ts';
import { IdentityPanel } from '../characterForm/IdentityPanel.tsx';
import { LegacyCharacterPage, LegacyNotice, WithLegacyCharacter } from './LegacyCharacterPage.tsx';

const TILES = [
  { key: 'assets', label: '资源', description: '头像与封面', icon: Image, pathOf: adminPaths.characterAssets },
  { key: 'card', label: '当前卡', description: 'active 快照', icon: FileText, pathOf: adminPaths.characterCard },
  {
    key: 'versions',
    label: '版本',
    description: '历史与切片',
    icon: History,
    pathOf: adminPaths.characterCardVersions,
  },
  { key: 'export', label: '导出', description: '下载角色卡', icon: Download, pathOf: adminPaths.characterExport },
];

const workbenchLink = (
  <Link to={adminPaths.characters} className="underline underline-offset-2">
    工作台页面
  </Link>
);

export const AdminCharacterDetail = () => (
  <WithLegacyCharacter>{(character) => <Overview character={character} />}</WithLegacyCharacter>
);

const Overview = ({ character }: { character: AdminLegacyCharacter }) => (
  <LegacyCharacterPage
    testId="admin-character-overview"
    character={character}
    notice={<LegacyNotice workbench={workbenchLink} />}
    title={character.name}
    description={`${character.world?.name ?? '无世界'} · ${character.ownerLabel ?? '-'}`}
    actions={
      <AdminButton asChild variant="secondary">
        <Link to={adminPaths.characterImport} data-testid="admin-character-overview-import-link">
          <Upload />
          导入
        </Link>
      </AdminButton>
    }
  >
    <IdentityPanel
      name={character.name}
      avatarUrl={character.avatarUrl}
      badge={character.isTemplate && <AdminBadge variant="accent">模板</AdminBadge>}
    >
      <p>
        {character.initStatus ?? '未知状态'} • {character.gender ?? '未设置性别'}
      </p>
      <p>历史角色额度（兼容字段）：{character.characterGrain ?? '-'}</p>
    </IdentityPanel>
    <div className="grid grid-cols-2 gap-3 lg:grid-cols-4">
      {TILES.map(({ key, label, description, icon: Icon, pathOf }) => (
        <Link
          key={key}
          to={pathOf(character.id)}
          data-testid={`admin-character-overview-action-${key}`}
          className="hover:bg-raised/60 rounded-lg border p-4 transition-colors"
        >
          <Icon className="text-muted mb-3 size-5" />
          <p className="text-sm font-medium">{label}</p>
          <p className="text-muted text-xs">{description}</p>
        </Link>
      ))}
    </div>
  </LegacyCharacterPage>
);
