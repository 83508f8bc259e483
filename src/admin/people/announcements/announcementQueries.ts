import { adminMutation } from '#admin/frame/data/adminMutation.ts';
import { adminQuery } from '#admin/frame/data/adminQuery.ts';
import { type AnnouncementInput, readAdminAnnouncement } from '#core/api/admin/announcements.ts';
import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { inField, listOf } from '#core/lib/shape.ts';

const path = '/api/v1/admin/announcements';
const invalidates = [['admin', 'announcements']];

export const useAdminAnnouncements = adminQuery(() => ({
  key: ['admin', 'announcements', false],
  path,
  read: inField('announcements', listOf(readAdminAnnouncement)),
}));

export const useCreateAdminAnnouncement = adminMutation({
  send: (fields: AnnouncementInput) => api.post(path, fields),
  invalidates,
});

export const useUpdateAdminAnnouncement = adminMutation({
  send: ({ id, payload }: { id: string; payload: AnnouncementInput }) =>
    api.patch(apiPath`/api/v1/admin/announcements/${id}`, payload),
  invalidates,
});
