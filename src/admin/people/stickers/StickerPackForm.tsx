import { useRowForm } from '#admin/frame/data/useRowForm.ts';
import { AdminForm } from '#admin/frame/widgets/AdminDialog.tsx';
import { AdminCheckbox, AdminInput } from '#admin/frame/widgets/AdminInput.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import type { AdminStickerPack } from '#core/api/admin/stickers.ts';
import { toPackForm } from './stickerForms.ts';
import { useCreateAdminStickerPack, useUpdateAdminStickerPack } from './stickerQueries.ts';

/** Without a pack it creates one. */
export function StickerPackForm({ pack, onClose }: { pack?: AdminStickerPack; onClose: () => void }) {
  const mode = pack ? 'edit' : 'create';
  const { values, set, form } = useRowForm(toPackForm(pack), {
    name: 'sticker pack',
    id: pack?.id,
    create: useCreateAdminStickerPack(),
    update: useUpdateAdminStickerPack(),
    onClose,
  });

  return (
    <AdminPanel title={pack ? `编辑：${pack.name}` : '创建表情包'} testId={`admin-stickers-form-${mode}`}>
      <AdminForm
        {...form}
        submitLabel={pack ? '保存' : '创建'}
        pendingLabel="处理中..."
        submitTestId={`admin-stickers-${mode}-submit`}
        canSubmit={values.name.trim() !== ''}
      >
        <div className="grid items-center gap-3 sm:grid-cols-[1fr_2fr_auto]">
          <AdminInput
            autoFocus
            aria-label="表情包名称"
            placeholder="表情包名称"
            data-testid="admin-stickers-name-input"
            value={values.name}
            onChange={(event) => set('name', event.target.value)}
          />
          <AdminInput
            aria-label="描述"
            placeholder="描述（可选）"
            data-testid="admin-stickers-desc-input"
            value={values.description}
            onChange={(event) => set('description', event.target.value)}
          />
          <div className="flex gap-4">
            <AdminCheckbox checked={values.isOfficial} onCheckedChange={(value) => set('isOfficial', value)}>
              官方
            </AdminCheckbox>
            <AdminCheckbox checked={values.isPublic} onCheckedChange={(value) => set('isPublic', value)}>
              公开
            </AdminCheckbox>
          </div>
        </div>
      </AdminForm>
    </AdminPanel>
  );
}
