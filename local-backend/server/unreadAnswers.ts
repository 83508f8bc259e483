import type { ServerResponse } from 'node:http';
import { sum } from './lists.ts';

const MAX_BYTES = 100 * 1024 * 1024;

/** By response, the size of what its client hasn't read yet. */
const unread = new Map<ServerResponse, number>();

/** An answer takes memory until it has been read. Where they take too much, the one that waits longest is cut off. */
export function keepUntilRead(response: ServerResponse, size: number): void {
  if (response.destroyed) return;
  unread.set(response, size);
  response.once('close', () => unread.delete(response));
  let total = sum([...unread.values()]);
  for (const [oldest, itsSize] of unread) {
    if (total <= MAX_BYTES || oldest === response) return;
    oldest.req.socket.destroy();
    unread.delete(oldest);
    total -= itsSize;
  }
}
