import { expect, test, vi } from 'vitest';
import { onFrames, type FrameListener } from './frames.ts';

test('handlers get flattened frames that have what they need, until they are removed', () => {
  const listeners = new Map<string, FrameListener>();
  const socket = {
    on(type: string, listener: FrameListener) {
      listeners.set(type, listener);
      return () => void listeners.delete(type);
    },
  };
  const seen = vi.fn();
  const stop = onFrames(socket, {
    A: { needs: ['id'], handle: ({ id, text }) => seen(id, text) },
    B: { needs: [], handle: () => seen('B') },
  });

  listeners.get('A')?.({ type: 'A', id: 'outer', text: 'kept', payload: { id: 'inner' } });
  listeners.get('A')?.({ type: 'A', id: 'x', payload: { id: '' } });
  listeners.get('A')?.({ type: 'A', payload: null });
  listeners.get('B')?.({ type: 'B' });
  expect(seen.mock.calls).toEqual([['inner', 'kept'], ['B']]);

  stop();
  expect(listeners.size).toBe(0);
});
