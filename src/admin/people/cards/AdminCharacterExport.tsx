import { Download } from 'lucide-react';
import { useState } from 'react';
import { reasonOf } from '#admin/frame/data/reasonOf.ts';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminChoiceButtons } from '#admin/frame/widgets/AdminChoiceButtons.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminErrorState } from '#admin/frame/widgets/AdminStates.tsx';
import { JsonBlock } from '#admin/frame/widgets/JsonBlock.tsx';
import type { CardFormat } from '#core/api/admin/characterCards.ts';
import type { AdminLegacyCharacter } from '#core/api/admin/legacyCharacters.ts';
import { ApiError } from '#core/http/apiError.ts';
import { safeFileName, saveBlob } from '#core/platform/saveFile.ts';
import { LegacyCharacterPage, WithLegacyCharacter } from '../legacyCharacters/LegacyCharacterPage.tsx';
import { formatChoices } from './cardFormats.ts';
import { useAdminCharacterCardSnapshot, useExportCharacterCard } from './cardQueries.ts';
import { CharacterCardEmptyState } from './CharacterCardEmptyState.tsx';

const FORMATS = formatChoices(['vesk', 'sillytavern'], 'admin-character-export');

const exportErrorText = (error: Error) =>
  error instanceof ApiError && error.statusCode === 404
    ? '这个角色还没有可导出的角色卡版本。'
    : reasonOf(error, '导出失败');

export const AdminCharacterExport = () => (
  <WithLegacyCharacter>{(character) => <ExportPage key={character.id} character={character} />}</WithLegacyCharacter>
);

function ExportPage({ character }: { character: AdminLegacyCharacter }) {
  const card = useAdminCharacterCardSnapshot(character.id);
  const noCard = (
    <CharacterCardEmptyState
      title="没有可导出的角色卡"
      description="这个角色还没有 active 角色卡版本，导出前需要先补导入。"
      characterId={character.id}
      testIdPrefix="admin-character-export"
    />
  );
  return (
    <LegacyCharacterPage
      testId="admin-character-export"
      title="导出"
      character={character}
      crumbs={[{ label: '导出' }]}
    >
      <AdminQueryState query={card} notFound={noCard}>
        {(snapshot) => (snapshot ? <ExportForm character={character} /> : noCard)}
      </AdminQueryState>
    </LegacyCharacterPage>
  );
}

function ExportForm({ character }: { character: AdminLegacyCharacter }) {
  const [format, setFormat] = useState<CardFormat>('vesk');
  const [includeWorldbook, setIncludeWorldbook] = useState(true);
  const cardExport = useExportCharacterCard({ errorToast: false });

  function download(card: unknown) {
    const file = new Blob([JSON.stringify(card, null, 2)], { type: 'application/json;charset=utf-8' });
    saveBlob(file, `${safeFileName(character.name, '_', '角色卡')}-${format}.json`);
  }

  return (
    <>
      <section className="flex flex-col items-start gap-3 rounded-lg border p-4">
        <AdminChoiceButtons label="导出格式" choices={FORMATS} value={format} onChange={setFormat} />
        <AdminButton
          variant="secondary"
          data-testid="admin-character-export-toggle-worldbook"
          aria-pressed={includeWorldbook}
          onClick={() => setIncludeWorldbook(!includeWorldbook)}
          className="w-full max-w-sm justify-between"
        >
          包含世界书
          <span className={includeWorldbook ? 'text-accent' : 'text-muted'}>
            {includeWorldbook ? '已开启' : '未开启'}
          </span>
        </AdminButton>
        {cardExport.error && (
          <AdminErrorState
            testId="admin-character-export-error"
            message={exportErrorText(cardExport.error)}
            className="w-full"
          />
        )}
        <AdminButton
          data-testid="admin-character-export-submit"
          disabled={cardExport.isPending}
          onClick={() =>
            cardExport.mutate({ characterId: character.id, format, includeWorldbook }, { onSuccess: download })
          }
        >
          <Download />
          {cardExport.isPending ? '导出中...' : '下载角色卡'}
        </AdminButton>
      </section>
      {cardExport.isSuccess && (
        <AdminPanel title="导出预览">
          <JsonBlock testId="admin-character-export-payload" value={cardExport.data} />
        </AdminPanel>
      )}
    </>
  );
}
