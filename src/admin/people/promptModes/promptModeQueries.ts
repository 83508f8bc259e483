import { adminMutation } from '#admin/frame/data/adminMutation.ts';
import { adminQuery } from '#admin/frame/data/adminQuery.ts';
import { deleteRecord } from '#admin/frame/data/deleteRecord.ts';
import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import { type AdminPromptModeInput, readAdminPromptMode } from '#core/api/admin/promptModes.ts';
import { api, longTimeout } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { inField, listOf } from '#core/lib/shape.ts';

const key = ['admin', 'prompt-modes'] as const;
const path = '/api/v1/admin/prompt-modes';
const modePath = (id: string) => apiPath`/api/v1/admin/prompt-modes/${id}`;

export const ADMIN_PROMPT_MODE_CATEGORY_LABELS = labelTable({
  speaking_style: '发言风格',
  response_format: '回复格式',
  persona_overlay: '人设叠加',
});

export const useAdminPromptModes = adminQuery(() => ({
  key,
  path,
  read: inField('modes', listOf(readAdminPromptMode)),
  staleTime: 0,
}));

export const useCreateAdminPromptMode = adminMutation({
  send: (fields: AdminPromptModeInput) => api.post(path, fields),
  invalidates: [key],
});

export const useImportAdminPromptMode = adminMutation({
  send: async (file: { name: string; content: string }) =>
    readAdminPromptMode(await api.post(`${path}/import-plaintext`, file, longTimeout)),
  invalidates: [key],
});

export const useSetAdminPromptModePublic = adminMutation({
  send: ({ id, isPublic }: { id: string; isPublic: boolean }) => api.patch(modePath(id), { isPublic }),
  invalidates: [key],
});

export const useDeleteAdminPromptMode = adminMutation({
  send: (id: string) => deleteRecord(modePath(id)),
  invalidates: [key],
});
