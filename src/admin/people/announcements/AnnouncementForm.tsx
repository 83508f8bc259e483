import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminForm } from '#admin/frame/widgets/AdminDialog.tsx';
import { AdminField, AdminTextField } from '#admin/frame/widgets/AdminField.tsx';
import { AdminInput } from '#admin/frame/widgets/AdminInput.tsx';
import type { AdminAnnouncement } from '#core/api/admin/announcements.ts';
import { useRecordDraft } from '#shell/forms/useRecordDraft.ts';
import { useCreateAdminAnnouncement, useUpdateAdminAnnouncement } from './announcementQueries.ts';

type AnnouncementDraft = Omit<AdminAnnouncement, 'id' | 'isActive' | 'createdAt'>;

/** There is always a field for one highlight. */
function toDraft(announcement: Partial<AdminAnnouncement> = {}): AnnouncementDraft {
  const { title = '', summary = '', highlights = [], details = '', linkUrl = '', linkLabel = '' } = announcement;
  return { title, summary, highlights: highlights.length ? highlights : [''], details, linkUrl, linkLabel };
}

interface AnnouncementFormProps {
  /** Without it the form publishes a new one. */
  announcement?: AdminAnnouncement;
  onClose: () => void;
}

export function AnnouncementForm({ announcement, onClose }: AnnouncementFormProps) {
  const { values, set } = useRecordDraft(toDraft(announcement));
  const create = useCreateAdminAnnouncement();
  const update = useUpdateAdminAnnouncement();
  const field = (name: Exclude<keyof AnnouncementDraft, 'highlights'>) => ({
    value: values[name],
    onValueChange: (value: string) => set(name, value),
  });

  function submit() {
    const payload = {
      ...values,
      highlights: values.highlights.filter((highlight) => highlight.trim()),
      details: values.details || undefined,
      linkUrl: values.linkUrl || undefined,
      linkLabel: values.linkLabel || undefined,
    };
    if (announcement) update.mutate({ id: announcement.id, payload }, { onSuccess: onClose });
    else create.mutate({ ...payload, isActive: true, forceShowOnce: true }, { onSuccess: onClose });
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
              <AdminButton variant="ghost" onClick={() => set('highlights', all.toSpliced(index, 1))}>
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
