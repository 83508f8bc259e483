import { adminMutation } from '#admin/frame/data/adminMutation.ts';
import { adminUserKey } from '#admin/frame/entities/entityQueries.ts';
import { type AdminUserStatus, readForcedLogout } from '#core/api/admin/users.ts';
import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';

export const useUpdateAdminUserStatus = adminMutation({
  send: ({ id, ...change }: { id: string; status: AdminUserStatus; reason: string }) =>
    api.patch<void>(apiPath`/api/v1/admin/users/${id}/status`, change),
  invalidates: [['admin', 'users']],
});

export const useForceLogoutAdminUser = adminMutation({
  send: async ({ id }: { id: string }) =>
    readForcedLogout(await api.post(apiPath`/api/v1/admin/users/${id}/logout`, {})),
  invalidates: ({ id }) => [adminUserKey(id)],
});
