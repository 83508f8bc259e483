import { useParams } from 'react-router';
import { adminPaths } from '#admin/frame/adminPaths.ts';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminErrorState } from '#admin/frame/widgets/AdminStates.tsx';
import type { CharacterCardSnapshot } from '#core/api/admin/characterCards.ts';
import { LegacyCharacterPage } from '../legacyCharacters/LegacyCharacterPage.tsx';
import { useAdminCharacter } from '../legacyCharacters/legacyCharacterQueries.ts';
import { useAdminCharacterCardVersionSnapshot } from './cardQueries.ts';
import { CharacterCardSnapshotView } from './CharacterCardSnapshotView.tsx';

const TEST_ID = 'admin-character-card-version-detail';
const noSnapshot = <AdminErrorState message="版本快照不存在" />;

export function AdminCharacterCardVersionDetail() {
  const { id = '', versionId = '' } = useParams();
  const query = useAdminCharacterCardVersionSnapshot(id, versionId);
  return (
    <AdminQueryState query={query} notFound={noSnapshot}>
      {(snapshot) => (snapshot ? <Version id={id} snapshot={snapshot} /> : noSnapshot)}
    </AdminQueryState>
  );
}

function Version({ id, snapshot }: { id: string; snapshot: CharacterCardSnapshot }) {
  const { displayName, version } = snapshot.metadata;
  const name = useAdminCharacter(id).data?.name ?? displayName;
  return (
    <LegacyCharacterPage
      testId={TEST_ID}
      title="版本详情"
      description={`${name} · ${version}`}
      character={{ id, name }}
      crumbs={[{ label: '版本', to: adminPaths.characterCardVersions(id) }, { label: version }]}
    >
      <CharacterCardSnapshotView snapshot={snapshot} testIdPrefix={TEST_ID} />
    </LegacyCharacterPage>
  );
}
