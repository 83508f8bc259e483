import { randomUUID } from 'node:crypto';
import type { ToolApproval, ToolApprovalGrant, ToolApprovalSettings } from '#core/api/devices.ts';
import { after, now, timeText } from '../server/context.ts';
import { sendToUser } from '../server/hub.ts';
import { collection } from '../server/store.ts';

const LIFETIME = 5 * 60 * 1000;

/** A character asks to use a tool on the user's device. */
export interface Approval extends ToolApproval {
  userId: string;
  conversationId: string;
  characterId: string;
}

export const approvals = collection<Approval>('approvals');
export const grants = collection<ToolApprovalGrant & { userId: string }>('grants');
export const approvalModes = collection<Required<ToolApprovalSettings> & { id: string }>('approval-modes');

export const approvalStatus = ({ status, expiresAt }: Approval): Approval['status'] =>
  status === 'pending' && Date.parse(expiresAt) <= now() ? 'expired' : status;

type ToolUse = Pick<Approval, 'userId' | 'conversationId' | 'characterId' | 'toolName' | 'argsJson'>;

/** Whether the user has allowed this beforehand: by a standing grant, or by never wanting to be asked. */
export function isAllowedAlready({ userId, characterId, toolName, argsJson }: ToolUse): boolean {
  if (approvalModes.get(userId)?.approvalMode === 'off') return true;
  return grants
    .all()
    .some(
      (grant) =>
        grant.userId === userId &&
        grant.toolName === toolName &&
        (grant.userCharacterId ?? characterId) === characterId &&
        Object.entries(grant.argsPattern ?? {}).every(([name, value]) => argsJson[name] === value),
    );
}

export function askForApproval(asked: ToolUse): Approval {
  const expiresAt = timeText(now() + LIFETIME);
  const approval = approvals.put({ ...asked, id: randomUUID(), status: 'pending', scope: 'once', expiresAt });
  sendToUser(asked.userId, { type: 'tool_approval.created', payload: { id: approval.id } });
  after(LIFETIME, () => {
    const isOpen = approvals.get(approval.id)?.status === 'pending';
    if (isOpen) sendToUser(asked.userId, { type: 'tool_approval.expired', payload: { id: approval.id } });
  });
  return approval;
}
