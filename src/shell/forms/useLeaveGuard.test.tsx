import { act } from 'react';
import { MemoryRouter } from 'react-router';
import { afterEach, expect, test, vi } from 'vitest';
import { render } from '#core/testing/render.ts';
import { LeaveDialog } from './LeaveDialog.tsx';
import { editLeaveTexts } from './SaveQuestion.tsx';
import { useLeaveGuard } from './useLeaveGuard.ts';

afterEach(() => void vi.useRealTimers());

const click = (testId: string) =>
  act(async () => document.querySelector<HTMLElement>(`[data-testid="${testId}"]`)?.click());
const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

test('a service that never answers keeps nobody on the page', async () => {
  vi.useFakeTimers();
  const onLeave = vi.fn<() => void>();
  function Form() {
    const hang = () => new Promise(() => {});
    const guard = useLeaveGuard({ hasContent: true, onSave: hang, onDiscard: hang, onLeave });
    return (
      <>
        <button type="button" data-testid="back" onClick={guard.requestBack} />
        <LeaveDialog {...guard.leaveDialog} {...editLeaveTexts} />
      </>
    );
  }
  await render(
    <MemoryRouter>
      <Form />
    </MemoryRouter>,
  );
  for (const testId of ['back', 'leave-save', 'leave-discard']) await click(testId);
  await wait(10_000);
  expect(document.body.textContent).toContain('保存失败，请重试');
  expect(onLeave).not.toHaveBeenCalled();

  await click('leave-discard');
  await wait(10_000);
  expect(onLeave).toHaveBeenCalledOnce();
});
