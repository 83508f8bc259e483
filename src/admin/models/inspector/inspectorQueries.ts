import { adminMutation } from '#admin/frame/data/adminMutation.ts';
import { adminQuery, endpoint, SHORT_GC_TIME_MS } from '#admin/frame/data/adminQuery.ts';
import { readConversationInspection, readMessageAnnotation } from '#core/api/admin/inspector.ts';
import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { inField, listOf } from '#core/lib/shape.ts';

export const useAdminConversationInspector = adminQuery((id: string) => ({
  key: ['admin', 'debug', 'conversation-inspector', id],
  path: endpoint`/api/v1/admin/debug/conversations/${id}`,
  read: readConversationInspection,
  staleTime: 0,
  gcTime: SHORT_GC_TIME_MS,
}));

const annotationsKey = (messageId: string) => ['admin', 'messages', messageId, 'annotations'] as const;

/** The first one holds. */
export const useAdminMessageAnnotations = adminQuery((messageId: string, enabled: boolean = true) => ({
  key: annotationsKey(messageId),
  path: endpoint`/v1/admin/messages/${messageId}/annotations`,
  read: inField('annotations', listOf(readMessageAnnotation)),
  enabled,
}));

export const useSaveAdminMessageAnnotation = adminMutation({
  send: ({ messageId, ...annotation }: { messageId: string; verdict: string; note?: string }) =>
    api.put(apiPath`/v1/admin/messages/${messageId}/annotations`, annotation),
  invalidates: ({ messageId }) => [
    annotationsKey(messageId),
    ['admin', 'dashboard', 'quality-summary'],
    ['admin', 'dashboard', 'agent-heatmap'],
  ],
  awaitsRefetch: true,
});
