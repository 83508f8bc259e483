import { queryOptions, skipToken } from '@tanstack/react-query';
import {
  getToolApprovalDetail,
  getToolApprovalGrants,
  getToolApprovalSettings,
  resolveToolApproval,
  type ToolApprovalDecision,
} from '#core/api/devices.ts';
import { getStoredDeviceId } from '#core/device/identity.ts';
import { hasTexts, isRecord, type Loose, parseJson } from '#core/lib/read.ts';
import { toolApprovalQueryKeys } from '#core/query/keys.ts';
import { mutationOptions } from '#core/query/mutations.ts';

/** Stands in place of a tool's result: the character waits for the user's consent. */
export interface ToolApprovalNotice {
  status: 'approval_required';
  ok: false;
  tool: string;
  approvalRequestId: string;
  /** The character's reason. */
  message: string;
  expiresAt: string;
}

const read = (value: unknown): unknown => (typeof value === 'string' ? parseJson(value) : value);

const isNotice = (value: Loose): value is Loose & ToolApprovalNotice =>
  value.status === 'approval_required' &&
  value.ok === false &&
  hasTexts(value, 'tool', 'approvalRequestId', 'message', 'expiresAt');

/** The request for consent in a tool's result or a message's content; it may be wrapped in results of results. */
export function parseToolApprovalRequest(value: unknown): ToolApprovalNotice | null {
  for (let found = read(value); isRecord(found); found = found.result) if (isNotice(found)) return found;
  return null;
}

/** What a tool gives after the user has refused it. */
export function parseToolApprovalRejection(value: unknown): { tool: string; message: string } | null {
  const found = read(value);
  const isRejection = isRecord(found) && found.status === 'approval_rejected' && found.ok === false;
  return isRejection && hasTexts(found, 'tool', 'message') ? found : null;
}

export const toolApprovalDetailQueryOptions = (id: string) =>
  queryOptions({
    queryKey: toolApprovalQueryKeys.detail(id),
    queryFn: id ? () => getToolApprovalDetail(id) : skipToken,
    staleTime: 5000,
  });

export const toolApprovalSettingsQueryOptions = queryOptions({
  queryKey: toolApprovalQueryKeys.settings(),
  queryFn: getToolApprovalSettings,
  staleTime: 10_000,
});

export const toolApprovalGrantsQueryOptions = queryOptions({
  queryKey: toolApprovalQueryKeys.grants(),
  queryFn: getToolApprovalGrants,
  staleTime: 10_000,
});

export function decideToolApprovalMutation(id: string) {
  const { queryKey } = toolApprovalDetailQueryOptions(id);
  return mutationOptions({
    mutationFn: (answer: Pick<ToolApprovalDecision, 'decision' | 'scope'>) =>
      resolveToolApproval({ id, ...answer, resolvedByDeviceId: getStoredDeviceId() }),
    onSuccess: ({ request }, _answer, _context, { client }) =>
      void client.setQueryData(queryKey, (detail) => ({ ...detail, request })),
    meta: {
      invalidates: [
        queryKey,
        toolApprovalQueryKeys.pending(),
        toolApprovalQueryKeys.settings(),
        toolApprovalQueryKeys.grants(),
      ],
    },
  });
}
