import { Trash } from 'lucide-react';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminInput } from '#admin/frame/widgets/AdminInput.tsx';
import { AdminSelect } from '#admin/frame/widgets/AdminSelect.tsx';
import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import type { FileItem } from '#core/api/admin/files.ts';
import { useRecordDraft } from '#shell/forms/useRecordDraft.ts';
import { formatFileSize } from '#shell/ui/fileSize.ts';
import { FileStatusBadge, FileThumb, OpenFileLink, PickFilesButton } from './fileParts.tsx';
import { useReuploadFileItem, useUpdateFileItem } from './fileQueries.ts';

const variants = labelTable({ original: 'original', tiny: 'tiny', small: 'small', medium: 'medium' }).optionsWithAll(
  '未标记变体',
);

export function FileItemRow({ item, onDelete }: { item: FileItem; onDelete: () => void }) {
  const { id, originalName, disabledReason } = item;
  const { values, changes, set, markSaved } = useRecordDraft({ originalName, disabledReason });
  const update = useUpdateFileItem();
  const reupload = useReuploadFileItem();
  const isDisabled = item.status === 'disabled';
  const save = (fields: Partial<FileItem>) => update.mutate({ id, ...fields }, { onSuccess: () => markSaved(fields) });

  return (
    <li className="space-y-2 py-3 text-xs">
      <div className="flex items-center gap-2">
        <FileThumb category={item.category} url={isDisabled ? null : item.url} />
        <AdminInput
          aria-label="文件名"
          value={values.originalName}
          onChange={(event) => set('originalName', event.target.value)}
          onBlur={() => 'originalName' in changes && save({ originalName: values.originalName })}
          className="flex-1"
        />
        <FileStatusBadge status={isDisabled ? 'disabled' : 'active'} />
      </div>
      <div className="text-muted flex flex-wrap items-center gap-2 wrap-anywhere">
        <AdminSelect
          aria-label="文件资源变体"
          options={variants}
          value={item.assetVariant ?? ''}
          onValueChange={(variant) => save({ assetVariant: variant || null })}
        />
        <span>{item.mimeType}</span>
        <span>{formatFileSize(item.size)}</span>
      </div>
      {isDisabled && (
        <AdminInput
          aria-label="禁用原因"
          placeholder="禁用原因"
          value={values.disabledReason ?? ''}
          onChange={(event) => set('disabledReason', event.target.value || null)}
          onBlur={() =>
            'disabledReason' in changes && save({ disabledReason: values.disabledReason, status: 'disabled' })
          }
        />
      )}
      <div className="flex flex-wrap gap-1">
        <AdminButton
          variant="secondary"
          size="xs"
          onClick={() =>
            save(
              isDisabled
                ? { status: 'active', disabledReason: null }
                : { status: 'disabled', disabledReason: '运营禁用' },
            )
          }
        >
          {isDisabled ? '启用' : '禁用'}
        </AdminButton>
        <PickFilesButton variant="ghost" size="xs" onFiles={([file]) => file && reupload.mutate({ id, file })}>
          重传
        </PickFilesButton>
        <OpenFileLink url={item.url}>打开</OpenFileLink>
        <AdminButton variant="ghost" size="xs" onClick={onDelete} className="text-destructive">
          <Trash />
          删除
        </AdminButton>
      </div>
    </li>
  );
}
