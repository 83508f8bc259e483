import { randomUUID } from 'node:crypto';
import type { ToolApproval, ToolApprovalRequest, ToolApprovalSettings } from '#core/api/devices.ts';
import { write } from '../../characters/write.ts';
import { approvalModes, approvals, approvalStatus, grants, type Approval } from '../../records/approvals.ts';
import { characters } from '../../records/characters.ts';
import { conversations } from '../../records/conversations.ts';
import type { User } from '../../records/users.ts';
import { say } from '../../server/context.ts';
import { tell } from '../../server/hub.ts';
import { filled } from '../../server/read.ts';
import { refuse } from '../../server/refusal.ts';
import { userRoutes } from '../../server/router.ts';

const scopes = ['once', 'session', 'always'] as const;
const modes = ['manual', 'smart', 'off'] as const;

const own = (user: User, id: string): Approval => {
  const approval = approvals.need(id);
  return approval.userId === user.id ? approval : refuse(404, 'NOT_FOUND', 'No such request.');
};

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
  void write(conversations.need(conversationId), characters.need(characterId), say(text));
}

export const approvalRoutes = userRoutes({
  'GET /tool-approvals/settings': ({ user }): ToolApprovalSettings => ({
    approvalMode: approvalModes.get(user.id)?.approvalMode ?? 'manual',
  }),
  'PUT /tool-approvals/settings': ({ user, body }): ToolApprovalSettings => {
    const approvalMode = modes.find((mode) => mode === body['approvalMode']) ?? 'manual';
    approvalModes.put({ id: user.id, approvalMode });
    return { approvalMode };
  },

  'GET /tool-approvals/grants': ({ user }) => ({ items: grants.all().filter(({ userId }) => userId === user.id) }),
  'DELETE /tool-approvals/grants/:id': ({ user, params }) => {
    if (grants.need(params.id).userId !== user.id) return refuse(404, 'NOT_FOUND', 'No such grant.');
    return grants.delete(params.id);
  },

  'GET /tool-approvals/:id': ({ user, params }): ToolApprovalRequest => {
    const approval = own(user, params.id);
    const { program } = approval.argsJson;
    return {
      request: view(approval),
      allowedScopes: [...scopes],
      suggestedArgsPattern: program === undefined ? null : { program },
    };
  },

  'POST /tool-approvals/:id/resolve': ({ user, params, body }) => {
    const approval = own(user, params.id);
    if (approvalStatus(approval) !== 'pending') return refuse(409, 'ALREADY_RESOLVED', '这个请求已经处理过了');
    const isAllowed = body['decision'] === 'approve';
    const scope = scopes.find((each) => each === body['scope']) ?? 'once';
    const resolved = approvals.patch(approval.id, { status: isAllowed ? 'approved' : 'rejected', scope });
    if (isAllowed && scope === 'always') {
      const { characterId, toolName, argsJson } = approval;
      const { program } = argsJson;
      grants.put({
        id: randomUUID(),
        userId: user.id,
        toolName,
        userCharacterId: characterId,
        deviceId: filled(body['resolvedByDeviceId']) ?? null,
        argsPattern: program === undefined ? null : { program },
        expiresAt: null,
      });
    }
    tell(user.id, { type: 'tool_approval.resolved', payload: { id: approval.id } });
    reportBack(approval, isAllowed);
    return { request: view(resolved) };
  },
});
