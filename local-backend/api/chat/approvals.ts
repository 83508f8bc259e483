import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import type { ToolApproval, ToolApprovalGrant, ToolApprovalRequest, ToolApprovalSettings } from '#core/api/devices.ts';
import { sayNext } from '../../characters/reply.ts';
import { approvalModes, approvals, approvalStatus, grants, type Approval } from '../../records/approvals.ts';
import { characters } from '../../records/characters.ts';
import { conversations } from '../../records/conversations.ts';
import { say } from '../../server/context.ts';
import { ownRecord } from '../../server/crud.ts';
import { sendToUser } from '../../server/hub.ts';
import { refuse } from '../../server/refusal.ts';
import { userRoutes } from '../../server/router.ts';

const scopes = ['once', 'session', 'always'] as const;

const Settings = v.object({ approvalMode: v.picklist(['manual', 'smart', 'off']) });
const Decision = v.object({
  decision: v.picklist(['approve', 'reject']),
  scope: v.optional(v.picklist(scopes), 'once'),
  resolvedByDeviceId: v.nullish(v.string(), null),
});

const view = (approval: Approval): ToolApproval => ({
  id: approval.id,
  status: approvalStatus(approval),
  scope: approval.scope,
  toolName: approval.toolName,
  argsJson: approval.argsJson,
  expiresAt: approval.expiresAt,
});

/** No tool runs here; the character says so. */
function reportBack({ conversationId, characterId }: Approval, isAllowed: boolean): void {
  const text = isAllowed
    ? {
        zh: '好，谢谢。不过这台本地服务不会真的去执行，我先记着。',
        en: 'Thanks. This local service won’t really run it, though. I’ll keep it in mind.',
      }
    : { zh: '行，那就不动。', en: 'All right, I’ll leave it alone.' };
  const [conversation, character] = [conversations.get(conversationId), characters.get(characterId)];
  if (conversation && character && !conversation.aiPaused) sayNext(conversation, character, say(text));
}

export const approvalRoutes = userRoutes({
  'GET /tool-approvals/settings': ({ user }): ToolApprovalSettings => ({
    approvalMode: approvalModes.get(user.id)?.approvalMode ?? 'manual',
  }),
  'PUT /tool-approvals/settings': ({ user, readBody }): ToolApprovalSettings => {
    const { approvalMode } = readBody(Settings);
    approvalModes.put({ id: user.id, approvalMode });
    return { approvalMode };
  },

  'GET /tool-approvals/grants': ({ user }): { items: ToolApprovalGrant[] } => ({
    items: grants.all().filter(({ userId }) => userId === user.id),
  }),
  'DELETE /tool-approvals/grants/:id': ({ user, params }) => grants.delete(ownRecord(grants, user, params.id).id),

  'GET /tool-approvals/:id': ({ user, params }): ToolApprovalRequest => {
    const approval = ownRecord(approvals, user, params.id);
    const { program } = approval.argsJson;
    return {
      request: view(approval),
      allowedScopes: [...scopes],
      suggestedArgsPattern: program === undefined ? null : { program },
    };
  },

  'POST /tool-approvals/:id/resolve': ({ user, params, readBody }): { request: ToolApproval } => {
    const { decision, scope, resolvedByDeviceId } = readBody(Decision);
    const approval = ownRecord(approvals, user, params.id);
    if (approvalStatus(approval) !== 'pending') return refuse(409, 'ALREADY_RESOLVED', '这个请求已经处理过了');
    const isAllowed = decision === 'approve';
    const resolved = approvals.patch(approval.id, { status: isAllowed ? 'approved' : 'rejected', scope });
    if (isAllowed && scope === 'always') {
      const { characterId, toolName, argsJson } = approval;
      const { program } = argsJson;
      grants.put({
        id: randomUUID(),
        userId: user.id,
        toolName,
        userCharacterId: characterId,
        deviceId: resolvedByDeviceId,
        argsPattern: program === undefined ? null : { program },
        expiresAt: null,
      });
    }
    sendToUser(user.id, { type: 'tool_approval.resolved', payload: { id: approval.id } });
    reportBack(approval, isAllowed);
    return { request: view(resolved) };
  },
});
