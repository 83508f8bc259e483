import { act } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { ChatMessage } from '#core/messages/types.ts';
import { render } from '#core/testing/render.ts';
import { useMessageRows } from './useMessageRows.ts';

const messages: ChatMessage[] = [
  { id: 'm', role: 'agent', content: 'one\n\ntwo\n\nthree', timestamp: '2026-01-01T10:05:00Z' },
];

function Rows() {
  const { rows } = useMessageRows(messages, { mode: 'direct', splitAgentMessages: true });
  return rows.map(({ content }) => content).join(' ');
}

test('where the clock is five minutes slow, the bubbles of a reply come all the same', async () => {
  vi.useFakeTimers({ now: Date.parse('2026-01-01T10:00:00Z') });
  onTestFinished(() => void vi.useRealTimers());
  const page = await render(<Rows />);
  const after = async (ms: number) => {
    await act(() => vi.advanceTimersByTimeAsync(ms));
    return page.textContent;
  };
  expect([await after(0), await after(2600), await after(450)]).toEqual(['one', 'one two', 'one two three']);
});
