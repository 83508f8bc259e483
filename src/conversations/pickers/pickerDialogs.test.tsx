/*
 * Drives three picker dialogs in the desktop layout against a stubbed backend, and checks what
 * they send. Each test opens a dialog with its own answering function, presses buttons by test id,
 * and compares the recorded writes at the end. The answers change between presses, so the order of
 * the steps matters.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, type ReactNode } from 'react';
import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import type { Conversation } from '#core/messages/types.ts';
import { type AnswerTo, stubBackend } from '#core/testing/backend.ts';
import { render } from '#core/testing/render.ts';
import { LayoutModeProvider } from '#shell/navigation/layoutMode.tsx';
import { AddGroupMembersDialog } from './AddGroupMembersDialog.tsx';
import { RemoveGroupMembersDialog } from './RemoveGroupMembersDialog.tsx';
import { ShareCharacterDialog } from './ShareCharacterDialog.tsx';

const conversations = [
  { id: '1', type: 'private', name: '老裴', peerUser: { id: 'pei' } },
  { id: '2', type: 'private', name: '温伯钧', character: { id: 'bojun', name: '温伯钧' } },
  { id: '3', type: 'private', name: '闻七', character: { id: 'seven', name: '闻七' } },
] as Conversation[];

/**
 * Renders a dialog within the providers it needs and returns a function that lists the writes so
 * far as pairs of route and body. Failed queries are not retried, so a refused read would show at
 * once.
 */
async function open(dialog: ReactNode, answer: AnswerTo) {
  const backend = stubBackend(answer);
  const client = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  await render(
    <MemoryRouter>
      <QueryClientProvider client={client}>
        <LayoutModeProvider mode="desktop">{dialog}</LayoutModeProvider>
      </QueryClientProvider>
    </MemoryRouter>,
  );
  // Reads are left out, so loading the members doesn't count as a change.
  const changes = () => backend.sent.filter(({ route }) => !route.startsWith('GET'));
  return () => changes().map(({ route, body }) => [route, body]);
}

const find = (testId: string) => document.querySelector<HTMLButtonElement>(`[data-testid="${testId}"]`);
/**
 * The async `act` lets React apply the updates of one press before the next. A missing button is
 * passed over silently, and the mistake then shows in a later expectation.
 */
const press = (testId: string) => act(async () => find(testId)?.click());

test('members are added at once; who is in the group already cannot be chosen; a failure keeps the choice', async () => {
  const close = vi.fn();
  // The answering function reads this at each request, so the same dialog can be refused first and
  // accepted later.
  let isRefused = true;
  const changes = await open(
    <AddGroupMembersDialog isOpen onClose={close} conversationId="g" conversations={conversations} myCharacters={[]} />,
    ({ route }) => {
      if (route === 'GET /conversations/g/members')
        return { members: [{ id: 'bojun', principalKind: 'agent', legacyCharacterId: 'bojun' }] };
      return isRefused ? [409, { message: '群聊已满' }] : {};
    },
  );
  // The member list arrives after the first render, so the row becomes disabled only then.
  await vi.waitFor(() => expect(find('add-group-members-desktop-item-friend-character:bojun')?.disabled).toBe(true));
  await press('add-group-members-desktop-item-friend-character:seven');
  await press('add-group-members-desktop-item-peer-user:pei');
  await press('add-group-members-desktop-confirm');
  await vi.waitFor(() => expect(find('add-group-members-desktop-error')?.textContent).toBe('群聊已满'));
  isRefused = false;
  // Nobody is chosen again before this press; the second request can equal the first only if the
  // failure kept the selection.
  await press('add-group-members-desktop-confirm');
  await vi.waitFor(() => expect(close).toHaveBeenCalledTimes(1));
  // The ids are grouped by kind, whatever the order of choosing: 闻七 was pressed before 老裴.
  const request = ['POST /conversations/g/members', { userIds: ['pei'], characterIds: ['seven'], agentIds: [] }];
  expect(changes()).toEqual([request, request]);
});

test('a removal that fails half way goes on with the rest, also after somebody who is gone already', async () => {
  const members = ['a', 'b'].map((id) => ({ id, name: id, avatar: null, isAgent: true }));
  const close = vi.fn();
  let isRefused = true;
  // "a" is always answered with 404, while "b" gets 409 until `isRefused` is cleared.
  const changes = await open(
    <RemoveGroupMembersDialog isOpen onClose={close} conversationId="g" members={members} />,
    ({ route }) => (route.endsWith('/a') ? 404 : isRefused && route.endsWith('/b') ? [409, {}] : {}),
  );
  for (const part of ['item-a', 'item-b', 'confirm']) await press(`remove-group-members-desktop-${part}`);
  await vi.waitFor(() => expect(find('remove-group-members-desktop-error')).not.toBeNull());
  isRefused = false;
  await press('remove-group-members-desktop-confirm');
  await vi.waitFor(() => expect(close).toHaveBeenCalledTimes(1));
  const removed = changes().map(([route]) => route);
  // The first try sends "a" and "b", and the second sends only "b". The 404 for "a" counts as
  // removed, so it neither stops the run nor is repeated.
  expect(removed).toEqual(['a', 'b', 'b'].map((id) => `DELETE /conversations/g/members/${id}`));
});

test('a character is shared with a person, not with a character; a share that hangs holds up no other', async () => {
  const share = vi.fn();
  // Each request puts its own resolver here, so calling it answers the latest request and leaves
  // earlier ones pending.
  let letAnswer: (answer: object) => void = () => {};
  const changes = await open(
    <ShareCharacterDialog
      isOpen
      onClose={() => {}}
      characterId="bojun"
      characterName="温伯钧"
      shareType="template"
      conversations={conversations}
      onShared={share}
    />,
    () => new Promise<object>((resolve) => (letAnswer = resolve)),
  );
  await press('share-character-desktop-item-friend-character:seven');
  // 闻七 can be pressed, but has no user id to send to, so there is no target.
  expect(find('share-character-desktop-confirm')?.disabled).toBe(true);
  // The list is inert while a share is pending, which makes any row in it a sign of the pending
  // state.
  const isHeld = () => Boolean(find('share-character-desktop-item-friend-character:seven')?.closest('[inert]'));
  const shareWithPei = async () => {
    expect(isHeld()).toBe(false);
    await press('share-character-desktop-item-peer-user:pei');
    await press('share-character-desktop-confirm');
    await vi.waitFor(() => expect(isHeld()).toBe(true));
  };
  // The service hangs.
  await shareWithPei();
  // `onClose` does nothing here, so the dialog stays on screen. Cancelling resets the pending
  // mutation, and the check at the start of the next share proves that the list is free again.
  await press('share-character-desktop-cancel');
  await shareWithPei();
  // This answers the second share; the first one never settles.
  letAnswer({ conversationId: 'with-pei' });
  await vi.waitFor(() => expect(share).toHaveBeenCalledWith('with-pei'));
  const request = ['POST /share/character', { characterId: 'bojun', shareType: 'template', targetUserId: 'pei' }];
  expect(changes()).toEqual([request, request]);
});
