import { useParams } from 'react-router';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { LegacyCharacterPage, LegacyNotice } from '../legacyCharacters/LegacyCharacterPage.tsx';
import { useAdminCharacter } from '../legacyCharacters/legacyCharacterQueries.ts';
import { useAdminCharacterCardSnapshot } from './cardQueries.ts';
import { CharacterCardEmptyState } from './CharacterCardEmptyState.tsx';
import { CharacterCardSnapshotView } from './CharacterCardSnapshotView.tsx';

const TEST_ID = 'admin-character-card-current';

export function AdminCharacterCardCurrent() {
  const { id = '' } = useParams();
  const card = useAdminCharacterCardSnapshot(id);
  const name = useAdminCharacter(id).data?.name ?? card.data?.metadata.displayName ?? '角色卡';

  const noCard = (
    <CharacterCardEmptyState
      title="当前没有可用角色卡"
      description="这个角色还没有持久化的 active 角色卡版本。上线前需要补导入或做一次回填。"
      characterId={id}
      testIdPrefix={TEST_ID}
    />
  );
  return (
    <LegacyCharacterPage
      testId={TEST_ID}
      title="当前卡"
      character={{ id, name }}
      crumbs={[{ label: '当前卡' }]}
      notice={<LegacyNotice />}
    >
      <AdminQueryState query={card} notFound={noCard}>
        {(snapshot) => (snapshot ? <CharacterCardSnapshotView snapshot={snapshot} testIdPrefix={TEST_ID} /> : noCard)}
      </AdminQueryState>
    </LegacyCharacterPage>
  );
}
