import { adminMutation } from '#admin/frame/data/adminMutation.ts';
import { adminQuery, endpoint } from '#admin/frame/data/adminQuery.ts';
import { deleteRecord } from '#admin/frame/data/deleteRecord.ts';
import { fetchLatestMatch } from '#admin/frame/data/fetchLatestRow.ts';
import {
  type DynamicSlotSettings,
  type NewDynamicSlot,
  readGlobalPromptSlot,
  readGlobalPromptVersion,
} from '#core/api/admin/globalPrompts.ts';
import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { inField, listOf } from '#core/lib/shape.ts';
import type { MergeInto } from '#shell/forms/useRecordDraft.ts';
import { type SlotTextForm, toSlotSettingsForm, toSlotTextForm } from './slotForms.ts';

const key = ['admin', 'global-prompts'] as const;
const versionsKey = (slotKey: string) => [...key, slotKey, 'versions'] as const;
const slotPath = (slotKey: string) => apiPath`/v1/admin/global-prompt-snippets/${slotKey}`;
const dynamicSlotPath = (slotKey: string) => apiPath`/v1/admin/global-prompt-snippets/dynamic/${slotKey}`;

const refreshesSlots = { invalidates: [key], awaitsRefetch: true };

export const useAdminGlobalPromptSlots = adminQuery(() => ({
  key,
  path: '/v1/admin/global-prompt-snippets',
  read: inField('data', listOf(readGlobalPromptSlot)),
}));

const fetchLatestSlot = (slotKey: string) =>
  fetchLatestMatch(useAdminGlobalPromptSlots.options(), (slot) => slot.slotKey === slotKey);

export const useAdminGlobalPromptVersions = adminQuery((slotKey: string) => ({
  key: versionsKey(slotKey),
  path: endpoint`/v1/admin/global-prompt-snippets/${slotKey}/versions`,
  read: inField('data', listOf(readGlobalPromptVersion)),
  staleTime: 0,
}));

export const useSaveAdminGlobalPrompt = adminMutation({
  async send({ slotKey, mergeInto }: { slotKey: string; mergeInto: MergeInto<SlotTextForm> }) {
    const { content, note } = mergeInto(toSlotTextForm(await fetchLatestSlot(slotKey)));
    return api.put(slotPath(slotKey), { content, note: note || undefined });
  },
  ...refreshesSlots,
});

export const useRevertAdminGlobalPrompt = adminMutation({
  send: ({ slotKey, targetVersion }: { slotKey: string; targetVersion: number }) =>
    api.post(`${slotPath(slotKey)}/revert`, { targetVersion }),
  ...refreshesSlots,
});

export const useResetAdminGlobalPrompt = adminMutation({
  send: (slotKey: string) => api.post(`${slotPath(slotKey)}/reset`, {}),
  ...refreshesSlots,
});

export const useDeleteAdminGlobalPromptVersion = adminMutation({
  send: ({ slotKey, version }: { slotKey: string; version: number }) =>
    deleteRecord(`${slotPath(slotKey)}/versions/${version}`),
  invalidates: ({ slotKey }) => [versionsKey(slotKey)],
});

export const useCreateAdminDynamicPromptSlot = adminMutation({
  send: (slot: NewDynamicSlot) => api.post('/v1/admin/global-prompt-snippets/dynamic', slot),
  invalidates: [key],
});

export const useDeleteAdminDynamicPromptSlot = adminMutation({
  send: (slotKey: string) => deleteRecord(dynamicSlotPath(slotKey)),
  invalidates: [key],
});

export const useSetAdminDynamicPromptSlotEnabled = adminMutation({
  send: ({ slotKey, enabled }: { slotKey: string; enabled: boolean }) =>
    api.patch(dynamicSlotPath(slotKey), { enabled }),
  invalidates: [key],
});

export const useUpdateAdminDynamicPromptSlot = adminMutation({
  async send({ slotKey, mergeInto }: { slotKey: string; mergeInto: MergeInto<DynamicSlotSettings> }) {
    return api.patch(dynamicSlotPath(slotKey), mergeInto(toSlotSettingsForm(await fetchLatestSlot(slotKey))));
  },
  ...refreshesSlots,
});
