import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminForm } from '#admin/frame/widgets/AdminDialog.tsx';
import { AdminField, AdminTextField } from '#admin/frame/widgets/AdminField.tsx';
import { AdminInput } from '#admin/frame/widgets/AdminInput.tsx';
import type { AdminAnnouncement } from '#core/api/admin/announcements.ts';
import { useRecordDraft } from '#shell/forms/useRecordDraft.ts';
import { type AnnouncementDraft, toAnnouncementDraft } from './announcementDraft.ts';
import { useCreateAdminAnnouncement, useUpdateAdminAnnouncement } from './announcementQueries.ts';

interface AnnouncementFormProps {
  /** Without it the form publishes a new one. */
  announcement?: AdminAnnouncement;
  onClose: () => void;
}

export function AnnouncementForm({ announcement, onClose }: AnnouncementFormProps) {
  const { values, set, mergeInto } = useRecordDraft(toAnnouncementDraft(announcement));
  const create = useCreateAdminAnnouncement();
  const update = useUpdateAdminAnnouncement();
  const field = (name: Exclude<keyof AnnouncementDraft, 'highlights'>) => ({
    value: values[name],
    onValueChange: (value: string) => set(name, value),
  });

  function submit() {
    if (announcement) update.mutate({ id: announcement.id, mergeInto }, { onSuccess: onClose });
    else create.mutate(values, { onSuccess: onClose });
  }

  return (
    <AdminForm
      onSubmit={submit}
      onCancel={onClose}
      submitLabel={announcement ? '保存' : '发布'}
      submitTestId="announcement-submit-btn"
      canSubmit={values.title.trim() !== ''}
      isPending={create.isPending || update.isPending}
    >
      <AdminTextField label="标题 *" testId="announcement-title-input" {...field('title')} />
      <AdminTextField label="摘要" {...field('summary')} />
      <AdminField label="亮点" isGroup>
        {values.highlights.map((highlight, index, all) => (
          <div key={index} className="mb-1.5 flex gap-1.5">
            <AdminInput
              aria-label={`亮点 ${index + 1}`}
              value={highlight}
              onChange={(event) => set('highlights', all.with(index, event.target.value))}
            />
            {all.length > 1 && (
              <AdminButton variant="ghost" removesRow onClick={() => set('highlights', all.toSpliced(index, 1))}>
                删
              </AdminButton>
            )}
          </div>
        ))}
        <AdminButton variant="link" size="xs" onClick={() => set('highlights', [...values.highlights, ''])}>
          + 添加
        </AdminButton>
      </AdminField>
      <AdminTextField label="详情" rows={3} {...field('details')} />
      <div className="grid gap-4 sm:grid-cols-2">
        <AdminTextField label="链接 URL" placeholder="https://..." {...field('linkUrl')} />
        <AdminTextField label="链接文案" placeholder="查看详情" {...field('linkLabel')} />
      </div>
    </AdminForm>
  );
}
