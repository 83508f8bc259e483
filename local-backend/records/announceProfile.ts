import { refreshContactsOf } from '../server/hub.ts';
import { activeMembers, conversations } from './conversations.ts';

/** Tells everybody who shares a conversation with a person or a character of a new name or picture, or of its end. */
export function announceProfile({ id }: { id: string }): void {
  const shared = conversations
    .all()
    .map(activeMembers)
    .filter((members) => members.some((member) => member.id === id));
  refreshContactsOf(shared.flat().flatMap((member) => (member.kind === 'user' ? member.id : [])));
}
