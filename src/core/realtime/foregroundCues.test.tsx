import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { ChatRuntimeStore } from '#core/status/chatRuntime.ts';
import { setNotificationPref } from '#core/status/notificationPrefs.ts';
import { render } from '#core/testing/render.ts';
import { enqueueForegroundCue, ForegroundCueStore, useForegroundCues } from './foregroundCues.ts';

function Cues() {
  useForegroundCues();
  return null;
}

test('messages outside the open chat vibrate, at most every three seconds, and never on a hidden page', async () => {
  vi.useFakeTimers();
  const vibrate = vi.fn();
  vi.stubGlobal('navigator', Object.assign(Object.create(navigator), { vibrate }));
  ChatRuntimeStore.setState({ conversationId: 'open' });
  await render(<Cues />);
  const arrive = (conversationId: string) =>
    act(() => void enqueueForegroundCue({ kind: 'conversation-message', conversationId }));

  arrive('other');
  expect(vibrate).toHaveBeenCalledTimes(0); // not wanted, and so no reason to wait
  setNotificationPref('vibrateOnArrive', true);
  arrive('open');
  expect(vibrate).toHaveBeenCalledTimes(0);
  arrive('other');
  arrive('third');
  expect(vibrate).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(3000);
  act(() => void enqueueForegroundCue({ kind: 'notification-created' }));
  expect(vibrate).toHaveBeenCalledTimes(2);
  vi.advanceTimersByTime(3000);
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  arrive('other');
  expect(vibrate).toHaveBeenCalledTimes(2);
  expect(ForegroundCueStore.getState().queue).toEqual([]);
});

test('several messages from one conversation within two seconds are one cue', () => {
  vi.useFakeTimers();
  const message = { kind: 'conversation-message', conversationId: 'c1' } as const;
  const cue = enqueueForegroundCue(message);
  vi.advanceTimersByTime(1999);
  expect(enqueueForegroundCue(message)).toBe(cue);
  vi.advanceTimersByTime(1);
  expect(enqueueForegroundCue(message)).not.toBe(cue);
});
