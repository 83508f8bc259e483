import type { WechatBinding } from '#core/api/characters.ts';
import { after, now, say } from '../server/context.ts';
import { sendToUser } from '../server/hub.ts';
import { collection } from '../server/store.ts';
import { characters } from './characters.ts';
import { agentMember, conversations, createConversation, mainConversation, userMember } from './conversations.ts';
import { addMessage } from './messages.ts';

/** How long it takes until the code has been scanned; there is no phone here to do it. */
const SCAN_TIME = 6000;

interface Binding {
  id: string;
  userId: string;
  characterId: string;
  activeFrom: number;
}

const bindings = collection<Binding>('wechat-bindings');
const idOf = (userId: string, characterId: string): string => `${userId} ${characterId}`;

const isActive = (binding: Binding | undefined): boolean => binding !== undefined && binding.activeFrom <= now();

export const isOnWechat = (userId: string): boolean =>
  bindings.all().some((binding) => binding.userId === userId && isActive(binding));

export function bindingView(userId: string, characterId: string): WechatBinding | null {
  const binding = bindings.get(idOf(userId, characterId));
  if (!binding) return null;
  const connected = isActive(binding);
  return {
    connected,
    status: connected ? 'active' : 'waiting_scan',
    runtimeState: connected ? 'online' : 'offline',
    qrcodeScanContent: connected ? null : `vesk-wechat:${characterId}`,
    lastErrorMessage: null,
  };
}

/** Shows a code; some seconds later the character is in the user's WeChat. */
export function bindWechat(userId: string, characterId: string, isFresh = false): void {
  const id = idOf(userId, characterId);
  if (bindings.get(id) && !isFresh) return;
  bindings.put({ id, userId, characterId, activeFrom: now() + SCAN_TIME });
  sendToUser(userId, { type: 'wechat_binding.status_changed', characterId, status: 'waiting_scan' });
  after(SCAN_TIME, () => {
    if (!isActive(bindings.get(id)) || !characters.get(characterId)) return;
    openRecord(userId, characterId);
    sendToUser(userId, { type: 'wechat_binding.status_changed', characterId, status: 'active' });
    sendToUser(userId, { type: 'wechat_binding.runtime_state_changed', characterId, runtimeState: 'online' });
  });
}

export function unbindWechat(userId: string, characterId: string): void {
  bindings.delete(idOf(userId, characterId));
  sendToUser(userId, { type: 'wechat_binding.status_changed', characterId, status: 'disabled' });
}

/** What the two say in WeChat is kept in a conversation of its own. */
function openRecord(userId: string, characterId: string): void {
  const main = mainConversation(userId, { kind: 'agent', id: characterId });
  if (conversations.find(({ mainId, sessionKind }) => mainId === main.id && sessionKind === 'wechat')) return;
  const members = [userMember(userId), agentMember(characterId)];
  const record = createConversation(members, { type: 'private', sessionKind: 'wechat', mainId: main.id });
  const name = say(characters.get(characterId)?.name ?? '');
  const hello = say({ zh: `${name}到微信了。`, en: `${name} has arrived in WeChat.` });
  addMessage(record.id, { sender: { kind: 'agent', id: characterId }, content: hello });
}
