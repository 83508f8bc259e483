import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import type { CharacterRelationship } from '#core/messages/types.ts';

/** One party of a friendship. */
export interface PrincipalRef {
  kind: 'user' | 'agent';
  id: string;
}

export interface FriendshipRequest {
  id: string;
  fromKind: PrincipalRef['kind'];
  fromId: string;
  toKind: PrincipalRef['kind'];
  toId: string;
  status: string;
  message?: string | null;
  createdAt: string;
}

/** With either field the two are friends at once; without, a request is waiting. */
export interface FriendshipRequestAnswer {
  autoAccepted?: boolean;
  friendship?: unknown;
}

export const getFriends = () => api.get<{ friends: { character: { id: string; name: string } }[] }>('/friends');
export const getRelationships = (query: { relationshipStatus?: string }) =>
  api.get<{ relationships: CharacterRelationship[] }>('/relationships', query);

export const listPrincipalFriendshipRequests = (query: { direction?: 'received' | 'sent' }) =>
  api.get<{ data: FriendshipRequest[] }>('/friendship-requests', query);
export const createPrincipalFriendshipRequest = (fields: { requester: PrincipalRef; target: PrincipalRef }) =>
  api.post<FriendshipRequestAnswer>('/friendship-requests', fields);
export const acceptPrincipalFriendshipRequest = (requestId: string) =>
  api.post<void>(apiPath`/friendship-requests/${requestId}/accept`, {});
export const rejectPrincipalFriendshipRequest = (requestId: string) =>
  api.post<void>(apiPath`/friendship-requests/${requestId}/reject`, {});
export const removePrincipalFriendship = (friendshipId: string) =>
  api.delete<void>(apiPath`/friendships/${friendshipId}`);
