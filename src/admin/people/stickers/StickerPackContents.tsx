import { Upload } from 'lucide-react';
import { useRef, useState } from 'react';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminEmptyState } from '#admin/frame/widgets/AdminStates.tsx';
import { confirmTestIds } from '#admin/frame/widgets/confirmTestIds.ts';
import type { AdminSticker, AdminStickerPack } from '#core/api/admin/stickers.ts';
import { ConfirmAction } from '#shell/overlays/ConfirmAction.tsx';
import { FileInput } from '#shell/ui/FileInput.tsx';
import { StickerGrid } from './StickerGrid.tsx';
import { useAdminStickers, useRemoveAdminStickerFromPack, useUploadAdminStickersToPack } from './stickerQueries.ts';

export function StickerPackContents({ pack }: { pack: AdminStickerPack }) {
  const stickers = useAdminStickers({ packId: pack.id, limit: 100 });
  const upload = useUploadAdminStickersToPack();
  const remove = useRemoveAdminStickerFromPack();
  const [removed, setRemoved] = useState<AdminSticker | null>(null);
  const picker = useRef<HTMLInputElement>(null);
  return (
    <AdminPanel
      title={pack.name}
      description={stickers.data && `${stickers.data.stickers.length} 张表情 · ${pack.userCount} 个用户收藏此包`}
      actions={
        <AdminButton
          variant="secondary"
          data-testid="admin-stickers-upload-btn"
          disabled={upload.isPending}
          onClick={() => picker.current?.click()}
        >
          <Upload />
          {upload.isPending ? '上传中...' : '上传表情'}
        </AdminButton>
      }
    >
      <FileInput
        ref={picker}
        multiple
        accept="image/png,image/jpeg,image/gif,image/webp"
        onFiles={(files) => upload.mutate({ packId: pack.id, files })}
      />
      <AdminQueryState
        query={stickers}
        isEmpty={(page) => !page.stickers.length}
        empty={<AdminEmptyState title="包内暂无表情" description="上传图片后会显示在这里。" />}
      >
        {(page) => <StickerGrid stickers={page.stickers} onRemove={setRemoved} />}
      </AdminQueryState>
      <ConfirmAction
        mutation={remove}
        target={removed && { packId: pack.id, stickerId: removed.id }}
        onClose={() => setRemoved(null)}
        title="确认移出表情？"
        description={`会把「${removed?.description || '未描述表情'}」从当前表情包移出，但不会删除底层素材。`}
        confirmLabel="确认移出"
        busyLabel="移出中..."
        confirmVariant="destructive"
        {...confirmTestIds('admin-sticker-remove')}
      />
    </AdminPanel>
  );
}
