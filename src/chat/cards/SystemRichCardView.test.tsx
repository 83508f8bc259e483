import { QueryClientProvider } from '@tanstack/react-query';
import { act } from 'react';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { queryClient } from '#core/query/client.ts';
import { ChatRuntimeStore } from '#core/status/chatRuntime.ts';
import { stubBackend } from '#core/testing/backend.ts';
import { render } from '#core/testing/render.ts';
import { SystemRichCardView } from './SystemRichCardView.tsx';

const show = (contentType: string, content: object) =>
  render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter>
        <SystemRichCardView contentType={contentType} rawContent={JSON.stringify(content)} />
      </MemoryRouter>
    </QueryClientProvider>,
  );

const presets = ['梁秋禾', '温伯钧', '高德顺'].map((name, i) => ({ id: `p${i}`, slug: `s${i}`, name }));
const group = { selectionId: 'offer', status: 'pending', presets };

beforeEach(() => queryClient.clear());

test('characters are picked, and picked again when it did not work', async () => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
  ChatRuntimeStore.getState().setConversationId('c1');
  const answers = [500, { selectedPresetNames: ['高德顺', '梁秋禾'] }];
  const { sent } = stubBackend(({ route }) => (route.endsWith('/selection') ? answers.shift() : 204));
  const page = await show('character_preset_card_group', group);
  const click = async (testId: string) => {
    await act(async () => page.querySelector<HTMLElement>(`[data-testid=${testId}]`)?.click());
    await act(() => vi.advanceTimersByTimeAsync(20));
  };
  for (const slug of ['s1', 's2', 's0', 's1']) await click(`preset-card-${slug}`);
  expect(page.textContent).toContain('已选 2 / 3');
  await click('character-preset-card-group-confirm');
  expect(page.textContent).toContain('提交失败，请稍后重试');
  await click('character-preset-card-group-confirm');
  expect(page.textContent).toBe('你已选择：高德顺、梁秋禾');
  const picks = sent.filter(({ route }) => route.endsWith('/selection')).map(({ body }) => body);
  expect(picks[1]).toEqual({ conversationId: 'c1', selectionId: 'offer', selectedPresetIds: ['p2', 'p0'] });
});

test.each([
  [{ selectedPresetNames: ['七'] }, '七'],
  [{ selectedPresetIds: ['p1'] }, '温伯钧'],
  [{}, '（无）'],
])('a card that was answered before shows who was picked', async (picked, names) => {
  const page = await show('character_preset_card_group', { ...group, ...picked, status: 'submitted' });
  expect(page.textContent).toBe(`你已选择：${names}`);
});

test('a code disappears once WeChat is connected', async () => {
  const card = { characterId: 'bojun', characterName: '温伯钧', status: 'waiting_scan' };
  vi.useFakeTimers();
  let status = 'waiting_scan';
  const backend = stubBackend(() => ({ wechatBinding: { status, qrcodeScanContent: 'scan' } }));
  const page = await show('wechat_qrcode_card', card);
  await act(() => vi.advanceTimersByTimeAsync(100));
  expect(page.textContent).toContain('等待扫码');
  status = 'active';
  await act(() => vi.advanceTimersByTimeAsync(3100));
  expect(page.textContent).toContain('这个角色已经接入微信，可以继续在微信里聊天。');
  await act(() => vi.advanceTimersByTimeAsync(30_000));
  expect(backend.sent).toHaveLength(2);
});
