import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import type { GlobalPromptSlot, GlobalPromptVersion } from '#core/api/admin/globalPrompts.ts';
import { contentInForce, orderedSlots, type PromptSlot, promptSlots } from '../../../records/ai/promptSlots.ts';
import { timeText } from '../../../server/context.ts';
import { refuse } from '../../../server/refusal.ts';
import { staffRoutes } from '../../../server/router.ts';
import { nonEmptyText, integer, wholeNumber } from '../../../server/schemas.ts';

const optionalText = v.optional(v.string(), '');

const Settings = v.object({
  title: nonEmptyText('请填写标题'),
  description: v.string(),
  injectionPoints: v.pipe(
    v.array(v.picklist(['private_chat', 'group_chat', 'wakeup', 'all'])),
    v.nonEmpty('请选择注入场景'),
  ),
  sortOrder: integer,
  enabled: v.boolean(),
});
const NewSlot = v.object({ ...Settings.entries, description: optionalText, content: optionalText, note: optionalText });

const versionInForce = (slot: PromptSlot): number => slot.versions[0]?.version ?? 0;

const slotView = (slot: PromptSlot): GlobalPromptSlot => ({
  slotKey: slot.id,
  title: slot.title,
  description: slot.description,
  content: contentInForce(slot),
  version: versionInForce(slot),
  customized: contentInForce(slot) !== slot.defaultContent,
  injectionPoints: [...slot.injectionPoints],
  systemVariables: [...slot.systemVariables],
  isDynamic: slot.isDynamic,
  enabled: slot.enabled,
  sortOrder: slot.sortOrder,
});

/** A save, a revert and a reset all add a version, so the history tells what was in force when. */
function putInForce(slot: PromptSlot, content: string, note: string): GlobalPromptSlot {
  const version = { version: versionInForce(slot) + 1, content, note, createdAt: timeText() };
  return slotView(promptSlots.put({ ...slot, versions: [version, ...slot.versions] }));
}

const versionOf = (slot: PromptSlot, wanted: number) =>
  slot.versions.find(({ version }) => version === wanted) ?? refuse(404, 'NOT_FOUND', '这个版本不存在');

function dynamicSlot(slotKey: string): PromptSlot {
  const slot = promptSlots.need(slotKey);
  return slot.isDynamic ? slot : refuse(409, 'CONFLICT', '内置槽位只能修改文本');
}

export const globalPromptRoutes = staffRoutes({
  'GET /v1/admin/global-prompt-snippets': (): { data: GlobalPromptSlot[] } => ({ data: orderedSlots().map(slotView) }),

  'POST /v1/admin/global-prompt-snippets/dynamic': ({ readBody }): GlobalPromptSlot => {
    const { content, note, ...settings } = readBody(NewSlot);
    const id = `dynamic_${randomUUID().slice(0, 8)}`;
    const slot = { ...settings, id, isDynamic: true, systemVariables: [], defaultContent: '', versions: [] };
    return content ? putInForce(slot, content, note) : slotView(promptSlots.put(slot));
  },

  'PATCH /v1/admin/global-prompt-snippets/dynamic/:slotKey': ({ params, readBody }): GlobalPromptSlot => {
    const changes = readBody(v.partial(Settings));
    return slotView(promptSlots.patch(dynamicSlot(params.slotKey).id, changes));
  },

  'DELETE /v1/admin/global-prompt-snippets/dynamic/:slotKey': ({ params }) =>
    promptSlots.delete(dynamicSlot(params.slotKey).id),

  'PUT /v1/admin/global-prompt-snippets/:slotKey': ({ params, readBody }): GlobalPromptSlot => {
    const { content, note } = readBody(v.object({ content: v.string(), note: optionalText }));
    return putInForce(promptSlots.need(params.slotKey), content, note);
  },

  'POST /v1/admin/global-prompt-snippets/:slotKey/revert': ({ params, readBody }): GlobalPromptSlot => {
    const { targetVersion } = readBody(v.object({ targetVersion: wholeNumber }));
    const slot = promptSlots.need(params.slotKey);
    return putInForce(slot, versionOf(slot, targetVersion).content, `回滚到 v${targetVersion}`);
  },

  'POST /v1/admin/global-prompt-snippets/:slotKey/reset': ({ params }): GlobalPromptSlot => {
    const slot = promptSlots.need(params.slotKey);
    return putInForce(slot, slot.defaultContent, '恢复默认');
  },

  'GET /v1/admin/global-prompt-snippets/:slotKey/versions': ({ params }): { data: readonly GlobalPromptVersion[] } => ({
    data: promptSlots.need(params.slotKey).versions,
  }),

  'DELETE /v1/admin/global-prompt-snippets/:slotKey/versions/:version': ({ params }) => {
    const slot = promptSlots.need(params.slotKey);
    const unwanted = versionOf(slot, Number(params.version));
    if (unwanted.version === versionInForce(slot)) refuse(409, 'CONFLICT', '不能删除当前生效的版本');
    promptSlots.patch(slot.id, { versions: slot.versions.filter((version) => version !== unwanted) });
  },
});
