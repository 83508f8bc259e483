import { Pencil, Trash, Users } from 'lucide-react';
import { useState } from 'react';
import { AdminIconButton } from '#admin/frame/widgets/AdminIconButton.tsx';
import { BadgeList } from '#admin/frame/widgets/BadgeList.tsx';
import type { AdminSticker } from '#core/api/admin/stickers.ts';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { StickerEditModal, StickerUsersModal } from './stickerModals.tsx';
import { StickerImage } from './stickerParts.tsx';

type StickerAction = (sticker: AdminSticker) => void;

interface StickerTileProps {
  sticker: AdminSticker;
  onShowUsers: StickerAction;
  onEdit?: StickerAction;
  onRemove?: StickerAction;
}

const StickerTile = ({ sticker, onShowUsers, onEdit, onRemove }: StickerTileProps) => (
  <li className="text-2xs flex min-w-0 flex-col gap-1">
    <StickerImage src={sticker.fileUrl} alt={sticker.description} className="aspect-square size-auto p-2" />
    <p title={sticker.description} className="truncate text-xs">
      {sticker.description || '未描述'}
    </p>
    <BadgeList labels={sticker.tags.slice(0, 3)} />
    <p className="text-muted mt-auto tabular-nums">
      {sticker.packCount} 包 · {sticker.favoriteUserCount} 用户
    </p>
    <div className="-mx-1.5 flex">
      <AdminIconButton
        label="查看收藏用户"
        icon={Users}
        data-testid={`admin-sticker-users-${sticker.id}`}
        onClick={() => onShowUsers(sticker)}
      />
      {onEdit && (
        <AdminIconButton
          label="编辑"
          icon={Pencil}
          data-testid={`admin-sticker-edit-${sticker.id}`}
          onClick={() => onEdit(sticker)}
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

interface StickerGridProps {
  stickers: readonly AdminSticker[];
  /** Small tiles, which can't be edited. */
  isCompact?: boolean;
  onRemove?: StickerAction;
}

/** Stickers as tiles, with the dialogs that their buttons open. */
export function StickerGrid({ stickers, isCompact = false, onRemove }: StickerGridProps) {
  const [edited, setEdited] = useState<AdminSticker | null>(null);
  const [inspected, setInspected] = useState<AdminSticker | null>(null);
  return (
    <>
      <ul
        className={mergeClassNames(
          'grid grid-cols-[repeat(auto-fill,minmax(6rem,1fr))] gap-3',
          !isCompact && 'sm:grid-cols-[repeat(auto-fill,minmax(8rem,1fr))]',
        )}
      >
        {stickers.map((sticker) => (
          <StickerTile
            key={sticker.id}
            sticker={sticker}
            onShowUsers={setInspected}
            onEdit={isCompact ? undefined : setEdited}
            onRemove={onRemove}
          />
        ))}
      </ul>
      <StickerEditModal sticker={edited} onClose={() => setEdited(null)} />
      <StickerUsersModal sticker={inspected} onClose={() => setInspected(null)} />
    </>
  );
}
