import { expect, test, vi } from 'vitest';
import { MessageListPrefsStore } from './messageListPrefs.ts';

test('a conversation is hidden or pinned, never both; each user has lists of their own, kept on the device', async () => {
  const { hideConversation, showConversation, togglePinnedConversation } = MessageListPrefsStore.getState();
  for (const id of ['a', 'b', 'c', 'a']) togglePinnedConversation('me', id);
  hideConversation('me', 'b', 5);
  hideConversation('me', 'd', 6);
  hideConversation('me', 'd', 7);
  togglePinnedConversation('you', 'd');
  const mine = { hiddenConversationIds: ['b', 'd'], hiddenUpTo: { b: 5, d: 7 }, pinnedConversationIds: ['c'] };
  expect(MessageListPrefsStore.getState().getPreferencesForUser('me')).toEqual(mine);

  vi.resetModules();
  const { MessageListPrefsStore: restarted } = await import('./messageListPrefs.ts');
  expect(restarted.getState().getPreferencesForUser('me')).toEqual(mine);
  expect(restarted.getState().getPreferencesForUser('you').pinnedConversationIds).toEqual(['d']);

  // Another tab, from here on.
  restarted.getState().togglePinnedConversation('me', 'e');
  showConversation('me', 'b');
  togglePinnedConversation('me', 'd');
  const shown = { hiddenConversationIds: [], pinnedConversationIds: ['d', 'e', 'c'] };
  expect(MessageListPrefsStore.getState().getPreferencesForUser('me')).toMatchObject(shown);
});
