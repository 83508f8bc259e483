import type { FriendshipRequest, RequestDirection } from '#core/api/friends.ts';

export type RequestCategory = 'agent' | 'user';

/** The other side of a request. */
export const counterpartOf = (request: FriendshipRequest, direction: RequestDirection) =>
  direction === 'received'
    ? { kind: request.fromKind, id: request.fromId }
    : { kind: request.toKind, id: request.toId };

export function groupFriendRequestsByKind(requests: readonly FriendshipRequest[], direction: RequestDirection) {
  const isAgent = (request: FriendshipRequest) => counterpartOf(request, direction).kind === 'agent';
  return { agent: requests.filter(isAgent), user: requests.filter((request) => !isAgent(request)) };
}

export const isPending = ({ status }: FriendshipRequest): boolean => status === 'pending';

export function countPendingFriendRequests(requests: readonly FriendshipRequest[], direction: RequestDirection) {
  const { agent, user } = groupFriendRequestsByKind(requests.filter(isPending), direction);
  return { agent: agent.length, user: user.length };
}

export function friendRequestStatusBadge(status: string, view: RequestDirection) {
  if (status === 'accepted') return { label: view === 'received' ? '已通过' : '已接受', tone: 'green' } as const;
  if (status === 'rejected') return { label: view === 'received' ? '已拒绝' : '已被拒绝', tone: 'muted' } as const;
  return { label: '等待回应', tone: 'neutral' } as const;
}
