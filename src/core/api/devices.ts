import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import {
  fieldsOf,
  filledText,
  isRecord,
  type Loose,
  oneOf,
  optionalText,
  readList,
  type Reader,
  readRequired,
  text,
  texts,
} from '#core/lib/read.ts';

export interface UserDevice {
  id: string;
  platform?: string;
  deviceName?: string | null;
  appVersion?: string | null;
  firstSeenAt?: string;
  lastSeenAt?: string;
  isOnline?: boolean;
}

const approvalScopes = ['once', 'session', 'always'] as const;
const approvalStatuses = ['pending', 'approved', 'consumed', 'rejected', 'expired'] as const;
export const approvalModes = ['manual', 'smart', 'off'] as const;

export type ApprovalScope = (typeof approvalScopes)[number];

export interface ToolApproval {
  id: string;
  status: (typeof approvalStatuses)[number];
  scope: ApprovalScope;
  toolName: string;
  argsJson: Loose;
  expiresAt: string;
}

export interface ToolApprovalRequest {
  request: ToolApproval;
  /** The scopes that the user may choose; ["once"] when absent. */
  allowedScopes?: ApprovalScope[];
  suggestedArgsPattern?: Loose | null;
}

export interface ToolApprovalDecision {
  id: string;
  decision: 'approve' | 'reject';
  scope?: ApprovalScope | undefined;
  resolvedByDeviceId?: string | null | undefined;
}

export interface ToolApprovalGrant {
  id: string;
  toolName: string;
  /** Absent: any character. */
  userCharacterId?: string | null;
  /** Absent: any device. */
  deviceId?: string | null;
  argsPattern?: Loose | null;
  /** Absent: for good. */
  expiresAt?: string | null;
}

export interface ToolApprovalSettings {
  approvalMode?: (typeof approvalModes)[number];
}

const readDevice: Reader<UserDevice> = (raw) => {
  const id = filledText(raw.id);
  if (!id) return undefined;
  return {
    id,
    platform: optionalText(raw.platform),
    deviceName: filledText(raw.deviceName),
    appVersion: filledText(raw.appVersion),
    firstSeenAt: optionalText(raw.firstSeenAt),
    lastSeenAt: optionalText(raw.lastSeenAt),
    isOnline: raw.isOnline === true,
  };
};

export const listDevices = async () => ({ devices: readList(fieldsOf(await api.get('/devices')).devices, readDevice) });
export const revokeDeviceApi = (deviceId: string) => api.delete<void>(apiPath`/devices/${deviceId}`);

const readApproval: Reader<ToolApproval> = (raw) => ({
  id: text(raw.id),
  // What is in a state that came later can't be decided from here.
  status: oneOf(approvalStatuses, raw.status, 'expired' as const),
  scope: oneOf(approvalScopes, raw.scope, 'once' as const),
  toolName: text(raw.toolName),
  argsJson: fieldsOf(raw.argsJson),
  expiresAt: text(raw.expiresAt),
});

export async function getToolApprovalDetail(id: string): Promise<ToolApprovalRequest> {
  const { request, allowedScopes, suggestedArgsPattern } = fieldsOf(await api.get(apiPath`/tool-approvals/${id}`));
  return {
    request: readRequired(request, readApproval),
    allowedScopes: approvalScopes.filter((scope) => texts(allowedScopes).includes(scope)),
    suggestedArgsPattern: isRecord(suggestedArgsPattern) ? suggestedArgsPattern : null,
  };
}

export async function resolveToolApproval({ id, decision, scope, resolvedByDeviceId }: ToolApprovalDecision) {
  const answer = await api.post(apiPath`/tool-approvals/${id}/resolve`, {
    decision,
    scope: scope || undefined,
    resolvedByDeviceId: resolvedByDeviceId || undefined,
  });
  return { request: readRequired(fieldsOf(answer).request, readApproval) };
}

const readApprovalSettings = (answer: unknown): ToolApprovalSettings => ({
  approvalMode: oneOf(approvalModes, fieldsOf(answer).approvalMode, undefined),
});

export const getToolApprovalSettings = async () => readApprovalSettings(await api.get('/tool-approvals/settings'));
export const updateToolApprovalSettings = async (approvalMode: NonNullable<ToolApprovalSettings['approvalMode']>) =>
  readApprovalSettings(await api.put('/tool-approvals/settings', { approvalMode }));

const readGrant: Reader<ToolApprovalGrant> = (raw) => {
  const id = filledText(raw.id);
  if (!id) return undefined;
  return {
    id,
    toolName: text(raw.toolName),
    userCharacterId: filledText(raw.userCharacterId) ?? null,
    deviceId: filledText(raw.deviceId) ?? null,
    argsPattern: isRecord(raw.argsPattern) ? raw.argsPattern : null,
    expiresAt: filledText(raw.expiresAt) ?? null,
  };
};

export const getToolApprovalGrants = async () => ({
  items: readList(fieldsOf(await api.get('/tool-approvals/grants')).items, readGrant),
});
export const revokeToolApprovalGrant = (grantId: string) =>
  api.delete<void>(apiPath`/tool-approvals/grants/${grantId}`);
