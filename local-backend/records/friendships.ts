import { randomUUID } from 'node:crypto';
import type { CharacterRelationship } from '#core/messages/types.ts';
import { timeText } from '../server/context.ts';
import { collection } from '../server/store.ts';

export interface Principal {
  kind: 'user' | 'agent';
  id: string;
}

export type SourceScene = CharacterRelationship['sourceScene'];

/** A friendship, or the request for one, between a user and another user or a character. */
export interface Friendship {
  id: string;
  requester: Principal;
  target: Principal;
  status: 'pending' | 'friend';
  createdAt: string;
  /** The requester's note. */
  message?: string;
  /** The notice that told the target of the request. */
  noticeId?: string;
  sourceScene?: SourceScene;
}

/** Kept apart from the friendship: it outlives that, and a rejection doesn't stand in the way of asking again. */
export interface AnsweredRequest extends Omit<Friendship, 'status'> {
  status: 'accepted' | 'rejected';
}

export const friendships = collection<Friendship>('friendships');
export const answeredRequests = collection<AnsweredRequest>('answered-friend-requests');

const isSame = (a: Principal, b: Principal): boolean => a.kind === b.kind && a.id === b.id;

export const friendshipOf = (a: Principal, b: Principal): Friendship | undefined =>
  friendships.find(
    ({ requester, target }) =>
      (isSame(requester, a) && isSame(target, b)) || (isSame(requester, b) && isSame(target, a)),
  );

export function friendshipStatus(viewer: Principal, other: Principal) {
  const found = friendshipOf(viewer, other);
  if (!found) return 'none';
  if (found.status === 'friend') return 'friend';
  return isSame(found.requester, viewer) ? 'outgoing_pending' : 'incoming_pending';
}

export const areFriends = (user: { id: string }, other: Principal): boolean =>
  friendshipStatus({ kind: 'user', id: user.id }, other) === 'friend';

export const friendshipsOf = (principal: Principal): Friendship[] =>
  friendships.all().filter(({ requester, target }) => isSame(requester, principal) || isSame(target, principal));

export const otherSide = ({ requester, target }: Friendship, id: string): Principal =>
  requester.id === id ? target : requester;

export const befriend = (requester: Principal, target: Principal, sourceScene?: SourceScene): Friendship =>
  friendships.put({ id: randomUUID(), requester, target, status: 'friend', createdAt: timeText(), sourceScene });
