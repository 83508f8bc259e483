import type { Loose } from './read.ts';

export type Frame = { type: string } & Loose;

/** The wire below a connection. */
export interface Wire {
  send(text: string): void;
  close(code?: number, reason?: string): void;
  /** Ends it without a word, as a lost network does. */
  drop(): void;
}
