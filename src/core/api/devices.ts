import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { filledText, isRecord, type Loose, optionalText, readList, type Reader, text } from '#core/lib/read.ts';

export interface UserDevice {
  id: string;
  platform?: string;
  deviceName?: string | null;
  appVersion?: string | null;
  firstSeenAt?: string;
  lastSeenAt?: string;
  isOnline?: boolean;
}

export type ApprovalScope = 'once' | 'session' | 'always';

export interface ToolApproval {
  id: string;
  status: 'pending' | 'approved' | 'consumed' | 'rejected' | 'expired';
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
  approvalMode?: 'manual' | 'smart' | 'off';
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

export const listDevices = async () => ({ devices: readList((await api.get<Loose>('/devices')).devices, readDevice) });
export const revokeDeviceApi = (deviceId: string) => api.delete<void>(apiPath`/devices/${deviceId}`);

export const getToolApprovalDetail = (id: string) => api.get<ToolApprovalRequest>(apiPath`/tool-approvals/${id}`);

export const resolveToolApproval = ({ id, decision, scope, resolvedByDeviceId }: ToolApprovalDecision) =>
  api.post<{ request: ToolApproval }>(apiPath`/tool-approvals/${id}/resolve`, {
    decision,
    scope: scope || undefined,
    resolvedByDeviceId: resolvedByDeviceId || undefined,
  });

export const getToolApprovalSettings = () => api.get<ToolApprovalSettings>('/tool-approvals/settings');
export const updateToolApprovalSettings = (approvalMode: NonNullable<ToolApprovalSettings['approvalMode']>) =>
  api.put<ToolApprovalSettings>('/tool-approvals/settings', { approvalMode });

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
  items: readList((await api.get<Loose>('/tool-approvals/grants')).items, readGrant),
});
export const revokeToolApprovalGrant = (grantId: string) =>
  api.delete<void>(apiPath`/tool-approvals/grants/${grantId}`);
