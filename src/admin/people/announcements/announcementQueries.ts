import { adminMutation } from '#admin/frame/data/adminMutation.ts';
import { adminQuery } from '#admin/frame/data/adminQuery.ts';
import { fetchLatestRow } from '#admin/frame/data/fetchLatestRow.ts';
import { readAdminAnnouncement } from '#core/api/admin/announcements.ts';
import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { inField, listOf } from '#core/lib/shape.ts';
import type { MergeInto } from '#shell/forms/useRecordDraft.ts';
import { type AnnouncementDraft, toAnnouncementDraft, toAnnouncementInput } from './announcementDraft.ts';

const path = '/api/v1/admin/announcements';
const invalidates = [['admin', 'announcements']];

export const useAdminAnnouncements = adminQuery(() => ({
  key: ['admin', 'announcements', false],
  path,
  read: inField('announcements', listOf(readAdminAnnouncement)),
}));

export const useCreateAdminAnnouncement = adminMutation({
  send: (form: AnnouncementDraft) =>
    api.post(path, { ...toAnnouncementInput(form), isActive: true, forceShowOnce: true }),
  invalidates,
});

export const useUpdateAdminAnnouncement = adminMutation({
  async send({ id, mergeInto }: { id: string; mergeInto: MergeInto<AnnouncementDraft> }) {
    const form = mergeInto(toAnnouncementDraft(await fetchLatestRow(useAdminAnnouncements.options(), id)));
    return api.patch(apiPath`/api/v1/admin/announcements/${id}`, toAnnouncementInput(form));
  },
  invalidates,
});

export const useEndAdminAnnouncement = adminMutation({
  send: (id: string) => api.patch(apiPath`/api/v1/admin/announcements/${id}`, { isActive: false }),
  invalidates,
});
