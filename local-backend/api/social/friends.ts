import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import type { FriendshipRequest, FriendshipRequestAnswer } from '#core/api/friends.ts';
import type { CharacterRelationship } from '#core/messages/types.ts';
import { characterFor, characters, characterView, personalized } from '../../records/characters.ts';
import { findMainConversation, mainConversation } from '../../records/conversations.ts';
import {
  befriend,
  friendshipOf,
  friendships,
  friendshipsOf,
  otherSide,
  type Friendship,
  type Principal,
} from '../../records/friendships.ts';
import { notify } from '../../records/notifications.ts';
import { users, type User } from '../../records/users.ts';
import { say, timeText } from '../../server/context.ts';
import { refuse } from '../../server/refusal.ts';
import { userRoutes } from '../../server/router.ts';

const NewRequest = v.object({ target: v.object({ kind: v.picklist(['user', 'agent']), id: v.string() }) });

const self = (user: User): Principal => ({ kind: 'user', id: user.id });

const requestView = ({ id, requester, target, status, createdAt }: Friendship): FriendshipRequest => ({
  id,
  fromKind: requester.kind,
  fromId: requester.id,
  toKind: target.kind,
  toId: target.id,
  status,
  createdAt,
});

/** A request that this user may answer. */
function received(user: User, id: string): Friendship {
  const request = friendships.need(id);
  const isTheirs = request.status === 'pending' && request.target.id === user.id;
  return isTheirs ? request : refuse(404, 'NOT_FOUND', 'No such request.');
}

/** The user's friendships with characters, as records of their own. */
const relationshipsOf = (user: User): CharacterRelationship[] =>
  friendshipsOf(self(user)).flatMap((friendship) => {
    const character = characters.get(otherSide(friendship, user.id).id);
    if (!character) return [];
    return {
      id: friendship.id,
      relationshipStatus: friendship.status,
      systemCharacter: { displayName: say(character.name), avatarUrl: personalized(character, user.id).avatarUrl },
      legacyCharacterId: character.id,
      userCharacterId: character.id,
      conversationId: findMainConversation(user.id, { kind: 'agent', id: character.id })?.id ?? null,
      friendedAt: friendship.createdAt,
    };
  });

export const friendRoutes = userRoutes({
  'GET /friends': ({ user }) => ({
    friends: friendshipsOf(self(user))
      .filter(({ status }) => status === 'friend')
      .flatMap((friendship) => {
        const character = characters.get(otherSide(friendship, user.id).id);
        return character ? { id: friendship.id, character: characterView(character, user.id) } : [];
      }),
  }),

  'GET /relationships': ({ user, readQuery }): { relationships: CharacterRelationship[] } => {
    const { relationshipStatus: wanted } = readQuery(v.object({ relationshipStatus: v.optional(v.string()) }));
    const all = relationshipsOf(user);
    return { relationships: wanted ? all.filter(({ relationshipStatus }) => relationshipStatus === wanted) : all };
  },

  'GET /friendship-requests': ({ user, readQuery }): { data: FriendshipRequest[] } => {
    const { direction } = readQuery(v.object({ direction: v.optional(v.picklist(['received', 'sent'])) }));
    const waiting = friendshipsOf(self(user))
      .filter(({ status }) => status === 'pending')
      .filter(({ target }) => !direction || (direction === 'received') === (target.id === user.id));
    return { data: waiting.map(requestView) };
  },

  /** Characters accept at once; people are asked. */
  'POST /friendship-requests': ({ user, readBody }): FriendshipRequestAnswer => {
    const { target } = readBody(NewRequest);
    if (target.kind === 'user') users.need(target.id);
    else characterFor(user, target.id);
    if (target.id === user.id) return refuse(400, 'SELF', '不能添加自己');
    const known = friendshipOf(self(user), target);
    if (known?.status === 'friend') return { friendship: known };
    if (known && known.target.id === user.id) return { friendship: accept(known) };
    if (target.kind === 'agent') return { friendship: befriend(self(user), target), autoAccepted: true };
    if (!known) {
      const id = randomUUID();
      friendships.put({ id, requester: self(user), target, status: 'pending', createdAt: timeText() });
      notify(target.id, {
        category: 'friend_request',
        title: { zh: '新的好友请求', en: 'New friend request' },
        body: { zh: `${say(user.nickname)} 想加你为好友`, en: `${say(user.nickname)} would like to be your friend` },
        target: { kind: 'friends' },
      });
    }
    return {};
  },

  'POST /friendship-requests/:id/accept': ({ user, params }) => void accept(received(user, params.id)),
  'POST /friendship-requests/:id/reject': ({ user, params }) => friendships.delete(received(user, params.id).id),

  'DELETE /friendships/:id': ({ user, params }) => {
    const friendship = friendships.need(params.id);
    if (![friendship.requester.id, friendship.target.id].includes(user.id)) refuse(404, 'NOT_FOUND', 'No such friend.');
    friendships.delete(friendship.id);
  },
});

function accept(request: Friendship): Friendship {
  const friendship = friendships.patch(request.id, { status: 'friend' });
  if (request.target.kind === 'user') mainConversation(request.target.id, request.requester);
  return friendship;
}
