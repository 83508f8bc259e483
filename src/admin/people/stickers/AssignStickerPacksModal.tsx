import { Check } from 'lucide-react';
import { useState } from 'react';
import { InitialAvatar } from '#admin/frame/drawers/InitialAvatar.tsx';
import { AdminDialog, AdminForm } from '#admin/frame/widgets/AdminDialog.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminPickList, AdminPickRow } from '#admin/frame/widgets/AdminSplitView.tsx';
import { AdminEmptyState } from '#admin/frame/widgets/AdminStates.tsx';
import { AdminToolbarSearch } from '#admin/frame/widgets/AdminToolbar.tsx';
import { TwoLines } from '#admin/frame/widgets/cells.tsx';
import type { AdminStickerPack } from '#core/api/admin/stickers.ts';
import { useAdminCharacters } from '../characterListQuery.ts';
import { useAssignAdminCharacterStickerPacks } from './stickerQueries.ts';

export const AssignStickerPacksModal = ({ pack, onClose }: { pack: AdminStickerPack | null; onClose: () => void }) => (
  <AdminDialog
    isOpen={pack !== null}
    onClose={onClose}
    isDismissible={false}
    title={pack && `分配「${pack.name}」给角色`}
    testId="admin-sticker-assign-modal"
  >
    {pack && <AssignStickerPackForm packId={pack.id} onClose={onClose} />}
  </AdminDialog>
);

function AssignStickerPackForm({ packId, onClose }: { packId: string; onClose: () => void }) {
  const [q, setQ] = useState('');
  const [characterIds, setCharacterIds] = useState<string[]>([]);
  const characters = useAdminCharacters({ q: q || undefined, pageSize: 10 });
  const assign = useAssignAdminCharacterStickerPacks();
  const toggle = (id: string) =>
    setCharacterIds(characterIds.includes(id) ? characterIds.filter((other) => other !== id) : [...characterIds, id]);

  return (
    <>
      <AdminToolbarSearch
        testId="admin-sticker-assign-search"
        placeholder="搜索角色..."
        value={q}
        onChange={setQ}
        className="sm:w-full"
      />
      <AdminForm
        onSubmit={() => assign.mutate({ characterIds, packIds: [packId] }, { onSuccess: onClose })}
        onCancel={onClose}
        footer={`已选 ${characterIds.length} 个角色`}
        submitLabel={`分配给 ${characterIds.length} 个角色`}
        pendingLabel="分配中..."
        submitTestId="admin-sticker-assign-submit"
        canSubmit={characterIds.length > 0}
        isPending={assign.isPending}
      >
        <AdminQueryState query={characters} empty={<AdminEmptyState title="未找到角色" />}>
          {({ data }) => (
            <AdminPickList>
              {data.map(({ id, name, avatarUrl, world }) => (
                <AdminPickRow
                  key={id}
                  testId={`admin-sticker-assign-char-${id}`}
                  isChosen={characterIds.includes(id)}
                  onChoose={() => toggle(id)}
                >
                  <InitialAvatar src={avatarUrl} name={name} className="size-8" />
                  <div className="min-w-0 flex-1">
                    <TwoLines first={name} second={world?.name} />
                  </div>
                  {characterIds.includes(id) && <Check className="text-accent size-4" />}
                </AdminPickRow>
              ))}
            </AdminPickList>
          )}
        </AdminQueryState>
      </AdminForm>
    </>
  );
}
