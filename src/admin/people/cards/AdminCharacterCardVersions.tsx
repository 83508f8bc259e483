import { Check } from 'lucide-react';
import { Link, useParams } from 'react-router';
import { adminPaths } from '#admin/frame/adminPaths.ts';
import { formatAdminDateTime } from '#admin/frame/formats.ts';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import type { CharacterCardVersionSummary } from '#core/api/admin/characterCards.ts';
import { LegacyCharacterPage } from '../legacyCharacters/LegacyCharacterPage.tsx';
import { useAdminCharacter } from '../legacyCharacters/legacyCharacterQueries.ts';
import { useAdminCharacterCardVersions } from './cardQueries.ts';
import { CharacterCardEmptyState } from './CharacterCardEmptyState.tsx';

const TEST_ID = 'admin-character-card-versions';

export function AdminCharacterCardVersions() {
  const { id = '' } = useParams();
  const query = useAdminCharacterCardVersions(id);
  const name = useAdminCharacter(id).data?.name ?? '角色卡';

  const noVersions = (
    <CharacterCardEmptyState
      title="还没有角色卡版本"
      description="这个角色还没有导入过角色卡，因此没有历史版本可查看。"
      characterId={id}
      testIdPrefix={TEST_ID}
    />
  );
  return (
    <LegacyCharacterPage testId={TEST_ID} title="版本" character={{ id, name }} crumbs={[{ label: '版本' }]}>
      <AdminQueryState query={query} errorText="版本加载失败" empty={noVersions}>
        {(versions) => (
          <div className="divide-y overflow-clip rounded-lg border">
            {versions.map((version) => (
              <VersionRow key={version.versionId} characterId={id} summary={version} />
            ))}
          </div>
        )}
      </AdminQueryState>
    </LegacyCharacterPage>
  );
}

const VersionRow = ({ characterId, summary }: { characterId: string; summary: CharacterCardVersionSummary }) => (
  <Link
    to={adminPaths.characterCardVersion(characterId, summary.versionId)}
    data-testid={`admin-character-card-version-row-${summary.versionId}`}
    className="hover:bg-raised/60 block space-y-1 px-4 py-3 -outline-offset-2"
  >
    <p className="flex flex-wrap items-center gap-2 text-sm font-medium wrap-anywhere">
      {summary.version}
      <AdminBadge>{summary.sourceFormat}</AdminBadge>
      {summary.isActive && (
        <AdminBadge variant="accent">
          <Check />
          Active
        </AdminBadge>
      )}
    </p>
    <p className="text-muted text-xs">
      {formatAdminDateTime(summary.importedAt, '无导入时间')} • 世界书 {summary.worldbookEntryCount}
    </p>
  </Link>
);
