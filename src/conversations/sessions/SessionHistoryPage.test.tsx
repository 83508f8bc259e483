import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act } from 'react';
import { MemoryRouter, Route, Routes } from 'react-router';
import { expect, test, vi } from 'vitest';
import { sleep } from '#core/lib/async.ts';
import { type AnswerTo, stubBackend } from '#core/testing/backend.ts';
import { render } from '#core/testing/render.ts';
import { SessionHistoryPage } from './SessionHistoryPage.tsx';

const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString();
const story = { sessionKind: 'session', mode: 'story_roleplay', status: 'active', createdAt: hoursAgo(500) };
const find = (testId: string) => document.querySelector<HTMLElement>(`[data-testid="${testId}"]`);
const click = (testId: string) => act(async () => find(testId)?.click());

/** Shows sessions that have rested for 95 and 96 hours, and gives the changes that the page has asked for. */
async function openHistory(answerToChange: AnswerTo) {
  const sessions = [95, 96].map((hours) => ({ ...story, id: `rested-${hours}`, endedAt: hoursAgo(hours) }));
  const { sent } = stubBackend((request) => (request.route.startsWith('GET') ? { sessions } : answerToChange(request)));
  await render(
    <QueryClientProvider client={new QueryClient()}>
      <MemoryRouter initialEntries={['/c']}>
        <Routes>
          <Route path="/:conversationId" element={<SessionHistoryPage />} />
        </Routes>
      </MemoryRouter>
    </QueryClientProvider>,
  );
  await vi.waitFor(() => expect(find('session-resume-rested-96')).not.toBeNull());
  return () => sent.map(({ route }) => route).filter((route) => route.startsWith('POST'));
}

test('a story that has rested for four days may go on as if it had not', async () => {
  const requests = await openHistory(() => 403);
  await click('session-resume-rested-96');
  expect(find('resume-choice-dialog')?.textContent).toContain('距离上次已过去 4 天');
  await click('resume-choice-dream');
  await act(() => sleep(50));
  await click('session-resume-rested-95');
  expect(requests()).toEqual(['POST /sessions/rested-96/fork', 'POST /sessions/rested-95/resume']);
});

test('a second click on a slow dream makes no second copy', async () => {
  const requests = await openHistory(() => new Promise(() => {}));
  await click('session-resume-rested-96');
  await click('resume-choice-dream');
  await act(() => sleep(50));
  await click('resume-choice-dream');
  expect(requests()).toEqual(['POST /sessions/rested-96/fork']);
});
