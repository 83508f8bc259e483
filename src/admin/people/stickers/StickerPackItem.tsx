import { Pencil, Trash, UserPlus } from 'lucide-react';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminIconButton } from '#admin/frame/widgets/AdminIconButton.tsx';
import { AdminPickRow } from '#admin/frame/widgets/AdminSplitView.tsx';
import { confirmTestIds } from '#admin/frame/widgets/confirmTestIds.ts';
import type { AdminStickerPack } from '#core/api/admin/stickers.ts';
import { ConfirmAction } from '#shell/overlays/ConfirmAction.tsx';
import { StickerImage } from './stickerParts.tsx';
import { useDeleteAdminStickerPack } from './stickerQueries.ts';

interface StickerPackItemProps {
  pack: AdminStickerPack;
  isSelected: boolean;
  onSelect: () => void;
  onAssign: () => void;
  onEdit: () => void;
  onDeleted: () => void;
}

export function StickerPackItem({ pack, isSelected, onSelect, onAssign, onEdit, onDeleted }: StickerPackItemProps) {
  const testId = `admin-sticker-pack-${pack.id}`;
  const actions = (
    <>
      <AdminIconButton label="分配给角色" icon={UserPlus} data-testid={`${testId}-assign`} onClick={onAssign} />
      <AdminIconButton label="编辑" icon={Pencil} data-testid={`${testId}-edit`} onClick={onEdit} />
      <DeletePackButton pack={pack} onDeleted={onDeleted} />
    </>
  );
  return (
    <AdminPickRow testId={testId} isChosen={isSelected} onChoose={onSelect} actions={actions}>
      <StickerImage src={pack.coverUrl} />
      <span className="min-w-0">
        <span className="block truncate font-medium">{pack.name}</span>
        <span className="text-2xs text-muted flex flex-wrap items-center gap-x-1.5 tabular-nums">
          {pack.isOfficial && <AdminBadge variant="accent">官方</AdminBadge>}
          <span>{pack.isPublic ? '公开' : '私有'}</span>
          <span>{pack.itemCount} 张</span>
          <span>{pack.userCount} 用户</span>
        </span>
      </span>
    </AdminPickRow>
  );
}

function DeletePackButton({ pack, onDeleted }: { pack: AdminStickerPack; onDeleted: () => void }) {
  const remove = useDeleteAdminStickerPack();
  const testId = `admin-sticker-pack-${pack.id}-delete`;
  return (
    <ConfirmAction
      mutation={remove}
      target={pack.id}
      onSuccess={onDeleted}
      title={`确认删除表情包「${pack.name}」？`}
      description="这会解除与用户和角色的关联，但不会删除包内表情素材本身。"
      confirmLabel="确认删除"
      busyLabel="删除中..."
      confirmVariant="destructive"
      {...confirmTestIds(testId)}
    >
      {(ask) => (
        <AdminIconButton
          label="删除"
          icon={Trash}
          isDestructive
          data-testid={testId}
          disabled={remove.isPending}
          onClick={ask}
        />
      )}
    </ConfirmAction>
  );
}
