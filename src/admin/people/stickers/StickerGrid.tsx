import { Pencil, Trash, Users } from 'lucide-react';
import { useState } from 'react';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminDialog, AdminForm } from '#admin/frame/widgets/AdminDialog.tsx';
import { AdminTextField } from '#admin/frame/widgets/AdminField.tsx';
import { AdminIconButton } from '#admin/frame/widgets/AdminIconButton.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminEmptyState } from '#admin/frame/widgets/AdminStates.tsx';
import { TwoLines } from '#admin/frame/widgets/cells.tsx';
import type { AdminSticker } from '#core/api/admin/stickers.ts';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { formatStickerTime, StickerImage, stickerUserContact, stickerUserDisplayName } from './stickerParts.tsx';
import { useAdminStickerFavoriteUsers, useUpdateAdminSticker } from './stickerQueries.ts';

interface StickerGridProps {
  stickers: readonly AdminSticker[];
  /** Small tiles, which can't be edited. */
  isCompact?: boolean;
  onRemove?: (sticker: AdminSticker) => void;
}

/** Stickers as tiles, with the dialogs that their buttons open. */
export function StickerGrid({ stickers, isCompact = false, onRemove }: StickerGridProps) {
  const [edited, setEdited] = useState<AdminSticker | null>(null);
  const [inspected, setInspected] = useState<AdminSticker | null>(null);
  const closeEditor = () => setEdited(null);

  const tile = (sticker: AdminSticker) => (
    <li key={sticker.id} className="text-2xs flex min-w-0 flex-col gap-1 rounded-lg border p-2">
      <StickerImage src={sticker.fileUrl} alt={sticker.description} className="aspect-square size-auto" />
      <p className="truncate text-xs">{sticker.description || '未描述'}</p>
      <div className="flex flex-wrap gap-1 empty:hidden">
        {sticker.tags.slice(0, 3).map((tag, index) => (
          <AdminBadge key={index}>{tag}</AdminBadge>
        ))}
      </div>
      <p className="text-muted mt-auto tabular-nums">
        {sticker.packCount} 包 · {sticker.favoriteUserCount} 用户
      </p>
      <div className="-mx-1 flex">
        <AdminIconButton
          label="查看收藏用户"
          icon={Users}
          data-testid={`admin-sticker-users-${sticker.id}`}
          onClick={() => setInspected(sticker)}
        />
        {!isCompact && (
          <AdminIconButton
            label="编辑"
            icon={Pencil}
            data-testid={`admin-sticker-edit-${sticker.id}`}
            onClick={() => setEdited(sticker)}
          />
        )}
        {onRemove && (
          <AdminIconButton
            label="移出包"
            icon={Trash}
            isDestructive
            data-testid={`admin-sticker-remove-${sticker.id}`}
            onClick={() => onRemove(sticker)}
          />
        )}
      </div>
    </li>
  );

  return (
    <>
      <ul
        className={mergeClassNames(
          'grid gap-2',
          isCompact
            ? 'grid-cols-[repeat(auto-fill,minmax(6rem,1fr))]'
            : 'grid-cols-[repeat(auto-fill,minmax(8rem,1fr))]',
        )}
      >
        {stickers.map(tile)}
      </ul>
      <AdminDialog
        isOpen={edited !== null}
        onClose={closeEditor}
        isDismissible={false}
        title="编辑表情"
        testId="admin-sticker-edit-modal"
      >
        {edited && <StickerEditForm sticker={edited} onClose={closeEditor} />}
      </AdminDialog>
      <AdminDialog
        isOpen={inspected !== null}
        onClose={() => setInspected(null)}
        isDismissible={false}
        title="收藏此表情的用户"
        testId="admin-sticker-users-modal"
      >
        {inspected && <StickerUsers sticker={inspected} />}
      </AdminDialog>
    </>
  );
}

function StickerEditForm({ sticker, onClose }: { sticker: AdminSticker; onClose: () => void }) {
  const [description, setDescription] = useState(sticker.description);
  const [tags, setTags] = useState(sticker.tags.join(', '));
  const update = useUpdateAdminSticker();
  const changes = { description: description.trim() || undefined, tags: tags.split(/[,，\s]+/).filter(Boolean) };
  return (
    <AdminForm
      onSubmit={() => update.mutate({ id: sticker.id, ...changes }, { onSuccess: onClose })}
      onCancel={onClose}
      submitLabel="保存"
      pendingLabel="保存中..."
      submitTestId="admin-sticker-edit-save"
      isPending={update.isPending}
    >
      <StickerImage src={sticker.fileUrl} className="size-28 self-center" />
      <AdminTextField
        label="描述"
        testId="admin-sticker-edit-desc"
        placeholder="例如：笑哭 / 无语 / 震惊"
        value={description}
        onValueChange={setDescription}
      />
      <AdminTextField
        label="标签"
        testId="admin-sticker-edit-tags"
        placeholder="笑, 开心, 搞笑"
        value={tags}
        onValueChange={setTags}
      />
    </AdminForm>
  );
}

function StickerUsers({ sticker }: { sticker: AdminSticker }) {
  const users = useAdminStickerFavoriteUsers(sticker.id);
  return (
    <>
      <div className="flex items-center gap-3">
        <StickerImage src={sticker.fileUrl} className="size-14" />
        <div className="min-w-0">
          <TwoLines
            first={sticker.description || sticker.id}
            second={users.data && `${users.data.length} 个用户收藏`}
          />
        </div>
      </div>
      <AdminQueryState
        query={users}
        empty={<AdminEmptyState title="暂无收藏用户" description="还没有用户收藏或使用过这个表情。" />}
      >
        {(list) => (
          <ul className="divide-y">
            {list.map((user) => (
              <li key={user.id} className="flex justify-between gap-3 py-2">
                <div className="min-w-0">
                  <TwoLines first={stickerUserDisplayName(user)} second={stickerUserContact(user)} />
                </div>
                <div className="shrink-0 text-right">
                  <TwoLines first={`使用 ${user.usedCount} 次`} second={formatStickerTime(user.addedAt)} />
                </div>
              </li>
            ))}
          </ul>
        )}
      </AdminQueryState>
    </>
  );
}
