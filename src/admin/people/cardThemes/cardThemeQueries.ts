import { adminMutation } from '#admin/frame/data/adminMutation.ts';
import { adminQuery } from '#admin/frame/data/adminQuery.ts';
import { type CardThemeInput, readAdminCardTheme } from '#core/api/admin/cardThemes.ts';
import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { inField, listOf } from '#core/lib/shape.ts';

const key = ['admin', 'identity-card-themes'] as const;
const path = '/api/v1/admin/identity-card-themes';
const themePath = (id: string) => apiPath`/api/v1/admin/identity-card-themes/${id}`;

export const useAdminIdentityCardThemes = adminQuery(() => ({
  key,
  path,
  read: inField('themes', listOf(readAdminCardTheme)),
}));

export const useCreateAdminIdentityCardTheme = adminMutation({
  send: (fields: CardThemeInput) => api.post(path, fields),
  invalidates: [key],
});

export const useUpdateAdminIdentityCardTheme = adminMutation({
  send: ({ id, ...fields }: { id: string } & Partial<CardThemeInput>) => api.patch(themePath(id), fields),
  invalidates: [key],
});

export const useDeleteAdminIdentityCardTheme = adminMutation({
  send: (id: string) => api.delete(themePath(id)),
  invalidates: [key],
});

export const useReorderAdminIdentityCardThemes = adminMutation({
  send: (items: { id: string; sortOrder: number }[]) => api.patch(`${path}/reorder`, { items }),
  invalidates: [key],
});
