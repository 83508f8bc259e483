import { QueryClientProvider } from '@tanstack/react-query';
import { act } from 'react';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { receiveMessage } from '#core/messages/intake.ts';
import { normalizeChatMessage } from '#core/messages/model.ts';
import { queryClient } from '#core/query/client.ts';
import { stubBackend } from '#core/testing/backend.ts';
import { render } from '#core/testing/render.ts';
import { type LayoutMode, LayoutModeProvider } from '#shell/navigation/layoutMode.tsx';
import { ChatDock, type ChatDockProps } from './ChatDock.tsx';

const find = <E extends HTMLElement>(testId: string) => document.querySelector<E>(`[data-testid="${testId}"]`);
const textBox = () => find<HTMLTextAreaElement>('chat-input-box')!;

function type(text: string) {
  act(() => {
    // React takes no notice of a value that is set on the element itself.
    Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, 'value')?.set?.call(textBox(), text);
    textBox().dispatchEvent(new Event('input', { bubbles: true }));
  });
}

const pressEnter = (event: KeyboardEventInit = {}) =>
  act(async () => {
    textBox().dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true, ...event }));
  });

const renderDock = (mode: LayoutMode, props?: Partial<ChatDockProps>) =>
  render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter>
        <LayoutModeProvider mode={mode}>
          <ChatDock conversationId={crypto.randomUUID()} agentName="Bojun" {...props} />
        </LayoutModeProvider>
      </MemoryRouter>
    </QueryClientProvider>,
  );

beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
  localStorage.clear();
  queryClient.clear();
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test.each([
  ['desktop', {}, true],
  ['desktop', { shiftKey: true }, false],
  ['desktop', { isComposing: true }, false],
  ['desktop', { keyCode: 229 }, false],
  ['mobile', {}, false],
] as const)('on a %s layout, Enter with %o sends: %s', async (mode, event, sends) => {
  const { sent } = stubBackend(() => new Promise(() => {}));
  await renderDock(mode);
  type('hello');
  await pressEnter(event);
  expect(sent.some(({ body }) => (body as { content: string }).content === 'hello')).toBe(sends);
  expect(textBox().value).toBe(sends ? '' : 'hello');
});

test('a text that is too long for a message is not sent, and stays in the box', async () => {
  const { sent } = stubBackend(() => 204);
  const onSendError = vi.fn();
  await renderDock('desktop', { onSendError });
  type('x'.repeat(20_001));
  await pressEnter();
  expect(onSendError).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ message: expect.stringContaining('20000') }),
  );
  expect([sent, textBox().value.length]).toEqual([[], 20_001]);
});

test('a late failure leaves what was written since', async () => {
  let fail = () => {};
  const failure = new Promise<Error>((done) => {
    fail = () => done(new TypeError('Failed to fetch'));
  });
  stubBackend(() => failure);
  const onSendError = vi.fn();
  await renderDock('desktop', { onSendError });
  type('first');
  await pressEnter();
  type('second');
  fail();
  await act(() => vi.waitUntil(() => onSendError.mock.calls.length > 0));
  expect(textBox().value).toBe('second');
});

test('a text that has arrived although it failed leaves the box to which it came back', async () => {
  const conversationId = crypto.randomUUID();
  const { sent } = stubBackend(() => Promise.reject(new TypeError('Failed to fetch')));
  await renderDock('desktop', { conversationId });
  type('hello');
  await pressEnter();
  await vi.waitFor(() => expect(textBox().value).toBe('hello'));
  const { clientMsgId } = sent.find(({ route }) => route.endsWith('/messages'))!.body as { clientMsgId: string };
  const message = { id: 'm1', seq: 1, clientMsgId, senderType: 'user', content: 'hello' };
  await act(async () => receiveMessage(queryClient, conversationId, normalizeChatMessage(message)));
  await vi.waitFor(() => expect(textBox().value).toBe(''));
});

test('the composer of a phone stands on the keyboard, until a panel takes its place', async () => {
  stubBackend(() => 204);
  const viewport = Object.assign(new EventTarget(), { height: 500, offsetTop: 0 });
  vi.stubGlobal('visualViewport', viewport);
  vi.stubGlobal('innerHeight', 800);
  await renderDock('mobile', { attachments: 'images' });
  const dock = () => [find('chat-dock')?.dataset['mode'], find('chat-dock')?.style.marginBottom];
  await act(async () => textBox().focus());
  expect(dock()).toEqual(['keyboard', '300px']);
  await act(async () => find('chat-btn-plus')?.click());
  expect(document.activeElement).not.toBe(textBox());
  expect(dock()).toEqual(['panel', '0px']);
});

test('on a phone, the second tap of a double tap still finds the button, and sends nothing', async () => {
  const { count } = stubBackend(() => new Promise(() => {}));
  const conversationId = crypto.randomUUID();
  await renderDock('mobile', { conversationId, attachments: 'all' });
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  type('hello');
  const tap = () => act(async () => find('chat-btn-send')!.click());
  await tap();
  await tap();
  expect(count(`POST /conversations/${conversationId}/messages`)).toBe(1);
  act(() => void vi.advanceTimersByTime(400));
  expect(find('chat-btn-mode-toggle')).not.toBeNull();
});
