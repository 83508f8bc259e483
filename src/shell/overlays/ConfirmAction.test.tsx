import { useMutation } from '@tanstack/react-query';
import { act, useState } from 'react';
import { MemoryRouter } from 'react-router';
import { expect, onTestFinished, test, vi } from 'vitest';
import { queryClient } from '#core/query/client.ts';
import { ToastStore } from '#core/status/toasts.ts';
import { render } from '#core/testing/render.ts';
import { ConfirmAction } from './ConfirmAction.tsx';

const find = (testId: string) => document.querySelector<HTMLElement>(`[data-testid="${testId}"]`);
const click = (testId: string) => act(async () => find(testId)?.click());
const dialogText = () => document.querySelector('[role="alertdialog"]')?.textContent;

interface Props {
  remove: (id: string) => Promise<void>;
}

const question = {
  title: 'Delete?',
  description: '',
  confirmLabel: 'Delete',
  busyLabel: 'Deleting',
  errorText: 'Not deleted',
  confirmTestId: 'confirm',
  cancelTestId: 'cancel',
};

function OneButton({ remove }: Props) {
  const mutation = useMutation({ mutationFn: (id: string) => remove(id) }, queryClient);
  const [target, setTarget] = useState('a');
  return (
    <>
      <button type="button" data-testid="refetch" onClick={() => setTarget('b')} />
      <ConfirmAction {...question} mutation={mutation} target={target}>
        {(ask) => <button type="button" data-testid="ask" onClick={ask} />}
      </ConfirmAction>
    </>
  );
}

function Rows({ remove }: Props) {
  const mutation = useMutation({ mutationFn: (id: string) => remove(id) }, queryClient);
  const [target, setTarget] = useState<string | null>(null);
  return (
    <>
      <button type="button" data-testid="ask" onClick={() => setTarget('a')} />
      <ConfirmAction {...question} mutation={mutation} target={target} onClose={() => setTarget(null)} />
    </>
  );
}

test.each([OneButton, Rows])('runs once, stays after a failure and closes after a success (%#)', async (Page) => {
  let fail: ((error: Error) => void) | undefined;
  const remove = vi.fn<Props['remove']>().mockResolvedValue();
  remove.mockReturnValueOnce(new Promise((_resolve, reject) => (fail = reject)));
  await render(
    <MemoryRouter>
      <Page remove={remove} />
    </MemoryRouter>,
  );
  for (const testId of ['ask', 'confirm', 'confirm', 'cancel']) await click(testId);
  await vi.waitFor(() => expect(dialogText()).toContain('Deleting'));
  expect(remove.mock.calls).toEqual([['a']]);

  fail?.(new Error('refused'));
  await vi.waitFor(() => expect(dialogText()).toContain('Not deleted'));
  await click('cancel');
  await click('ask');
  await vi.waitFor(() => expect(dialogText()).not.toContain('Not deleted'));

  await click('confirm');
  await vi.waitFor(() => expect(dialogText()).toBeUndefined());
  expect(remove).toHaveBeenCalledTimes(2);
});

test('confirms the action for the record that was there when the question opened', async () => {
  const remove = vi.fn<Props['remove']>().mockResolvedValue();
  await render(
    <MemoryRouter>
      <OneButton remove={remove} />
    </MemoryRouter>,
  );
  for (const testId of ['ask', 'refetch', 'confirm']) await click(testId);
  expect(remove.mock.calls).toEqual([['a']]);
});

test('a double tap opens the question, and doesn’t answer it', async () => {
  const remove = vi.fn<Props['remove']>().mockResolvedValue();
  await render(
    <MemoryRouter>
      <OneButton remove={remove} />
    </MemoryRouter>,
  );
  const tap = (testId: string, clientY: number) =>
    act(async () => {
      const place = { bubbles: true, clientY, detail: 1 };
      find(testId)?.dispatchEvent(new PointerEvent('pointerdown', { ...place, pointerType: 'touch' }));
      find(testId)?.dispatchEvent(new MouseEvent('click', place));
    });
  await tap('ask', 700);
  await tap('confirm', 703);
  expect(dialogText()).toContain('Delete?');
  expect(remove).not.toHaveBeenCalled();
  await tap('confirm', 760);
  expect(remove).toHaveBeenCalledTimes(1);
});

test('can be closed when no answer comes, and a late one leaves the next question alone', async () => {
  let fail: ((error: Error) => void) | undefined;
  const remove = vi.fn<Props['remove']>(() => new Promise((_resolve, reject) => (fail = reject)));
  await render(
    <MemoryRouter>
      <Rows remove={remove} />
    </MemoryRouter>,
  );
  let now = Date.now();
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => now);
  onTestFinished(() => clock.mockRestore());
  for (const count of [1, 2]) {
    await click('ask');
    expect(dialogText()).not.toContain('Deleting');
    await click('confirm');
    expect(remove).toHaveBeenCalledTimes(count);
    now += 11_000;
    await click('cancel');
    await vi.waitFor(() => expect(dialogText()).toBeUndefined());
  }

  await click('ask');
  fail?.(new Error('gone'));
  await vi.waitFor(() => expect(ToastStore.getState().toasts).toMatchObject([{ message: 'Not deleted' }]));
  expect(dialogText()).not.toContain('Not deleted');
});
