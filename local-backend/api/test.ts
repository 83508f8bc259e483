import { randomUUID } from 'node:crypto';
import type { LoginResult } from '#core/session/types.ts';
import { deliver } from '../characters/write.ts';
import { startConversation } from '../demo/load.ts';
import { agentIdOf, conversations } from '../records/conversations.ts';
import { befriend } from '../records/friendships.ts';
import { addMessage } from '../records/messages.ts';
import type { Gate, Role } from '../records/users.ts';
import { context } from '../server/context.ts';
import { Faults, type RouteFault, type SocketFault } from '../server/faults.ts';
import { connectionsHere, tell } from '../server/hub.ts';
import { filled, text } from '../server/read.ts';
import { openRoutes } from '../server/router.ts';
import { hashPassword } from '../server/secrets.ts';
import { signIn } from '../server/sessions.ts';
import type { Frame } from '../server/wire.ts';
import { createUser } from './auth/auth.ts';

export interface UserWishes {
  nickname?: string;
  role?: Role;
  gate?: Gate;
  /** Characters of the demo data (by id) that the user already talks with. */
  conversations?: readonly { with: string; messages?: number; unread?: number }[];
  friends?: readonly { kind: 'user' | 'agent'; id: string }[];
}

export interface FreshUser extends LoginResult {
  email: string;
  password: string;
  /** Ids of the conversations by character. */
  conversations: Readonly<Record<string, string>>;
}

const PASSWORD = 'test-password';
const faults = (): Faults => context().faults ?? new Faults(context().clock);

/** What browser tests ask for; served only when the service was started for them. */
export const testRoutes = openRoutes({
  'POST /test/users': async ({ body }): Promise<FreshUser> => {
    const wishes = body as UserWishes;
    const id = randomUUID();
    const email = `${id}@vesk.test`;
    const user = createUser({
      id,
      email,
      gate: { action: 'allow_pass', stage: 'completed' },
      passwordHash: await hashPassword(PASSWORD),
      ...(wishes.nickname && { nickname: wishes.nickname }),
      ...(wishes.role && { role: wishes.role }),
      ...(wishes.gate && { gate: wishes.gate }),
    });
    const chats = (wishes.conversations ?? []).map(({ with: character, messages = 0, unread = 0 }) => {
      return [character, startConversation(id, character, messages, unread).id];
    });
    for (const friend of wishes.friends ?? []) befriend({ kind: 'user', id }, friend);
    return {
      ...signIn(user),
      email,
      password: PASSWORD,
      conversations: Object.fromEntries(chats) as Record<string, string>,
    };
  },

  /** A character says something unasked, if wanted many times. */
  'POST /test/messages': ({ body }) => {
    const conversation = conversations.need(text(body['conversationId']));
    const sender = { kind: 'agent' as const, id: filled(body['from']) ?? agentIdOf(conversation) ?? '' };
    const message = { sender, content: text(body['content']) };
    for (let i = 0; i < Number(body['times'] ?? 1); i++) deliver(conversation, addMessage(conversation.id, message));
  },

  'POST /test/frames': ({ body }) => tell(text(body['userId']), body['frame'] as Frame),

  'POST /test/clock': ({ body }) => context().clock.advance(Number(body['advance'])),

  'POST /test/faults': ({ body }) => faults().add(body as unknown as RouteFault),

  'POST /test/socket': ({ body }) => {
    const fault = body as SocketFault;
    faults().setSocket(fault);
    for (const { wire } of connectionsHere()) {
      if (fault.drop) wire.drop();
      else if (fault.close) wire.close(fault.close);
    }
  },

  'POST /test/reply-as-list': () => {
    faults().replyAsList = true;
  },
});
