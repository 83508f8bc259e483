import type { AdminCharacterAgent } from '#core/api/admin/characterAgents.ts';
import type { AdminGroupChatDetail, AdminGroupMember } from '#core/api/admin/groupChats.ts';
import type { LlmTraceDetail } from '#core/api/admin/traces.ts';
import { adminAgentView } from '../../../records/adminAgentView.ts';
import { characters } from '../../../records/characters.ts';
import { activeMembers, conversations, type Member } from '../../../records/conversations.ts';
import { memberView } from '../../../records/conversationViews.ts';
import { messages, shortPreviewOf } from '../../../records/messages.ts';
import { traceDetail, traces } from '../../../records/traces.ts';
import { say } from '../../../server/context.ts';
import { refuse } from '../../../server/refusal.ts';
import { staffRoutes } from '../../../server/router.ts';

function adminMemberView(member: Member): AdminGroupMember {
  const { name, avatarUrl = null, agentOwnerName = null } = memberView(member);
  const type = member.kind === 'user' ? 'user' : 'character';
  return { id: member.id, type, name, avatarUrl, role: member.role, ownerName: agentOwnerName };
}

/** What the drawers read, on any page of the console. */
export const entityRoutes = staffRoutes({
  'GET /v1/admin/llm-traces/:id': ({ params }): LlmTraceDetail => traceDetail(traces.need(params.id)),

  'GET /v1/admin/character-agents/:id': ({ params }): AdminCharacterAgent => adminAgentView(characters.need(params.id)),

  'GET /v1/admin/group-chats/:id': ({ params }): AdminGroupChatDetail => {
    const group = conversations.need(params.id);
    if (group.type !== 'group') return refuse(404, 'NOT_FOUND', '这不是群聊');
    const members = activeMembers(group).map(adminMemberView);
    const owner = members.find(({ role }) => role === 'owner');
    const last = messages.of(group.id).at(-1);
    return {
      name: say(group.name ?? '') || null,
      avatarUrl: null,
      publicNumericId: group.publicNumericId ?? null,
      status: group.status ?? 'active',
      visibility: group.visibility ?? 'private',
      memberCount: members.length,
      lastMessagePreview: last ? shortPreviewOf(last) : null,
      lastMsgAt: last?.createdAt ?? null,
      owner: owner ? { id: owner.id, nickname: owner.name, avatarUrl: owner.avatarUrl } : null,
      members,
    };
  },
});
