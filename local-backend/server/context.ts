import { AsyncLocalStorage } from 'node:async_hooks';
import { Clock } from './clock.ts';
import type { Faults } from './faults.ts';

export type Language = 'zh' | 'en';

/** A text that may exist in both languages; `say` gives the one that the asking client reads. */
export type Text = string | Readonly<Record<Language, string>>;

/** What surrounds the work on one request or one socket. */
export interface Context {
  language: Language;
  /** As the client names it: it may not exist. */
  timeZone?: string;
  clock: Clock;
  /** Only when started for tests. */
  faults?: Faults;
}

const contexts = new AsyncLocalStorage<Context>();
const outside: Context = { language: 'en', clock: new Clock() };

export const context = (): Context => contexts.getStore() ?? outside;
export const within = <T>(surroundings: Context, work: () => T): T => contexts.run(surroundings, work);

export const now = (): number => context().clock.now();
export const timeText = (time = now()): string => new Date(time).toISOString();
export const after = (ms: number, run: () => void): (() => void) => context().clock.after(ms, run);
export const pause = (ms: number): Promise<void> => new Promise((done) => void after(ms, done));

export const say = (text: Text): string => (typeof text === 'string' ? text : text[context().language]);

/** A text in every language that it has. */
export const wordingsOf = (text: Text): string[] => (typeof text === 'string' ? [text] : Object.values(text));

/** Staff see a text in one language. Sent back as it was, it keeps the other. */
export const keepIfUnchanged = <Sent extends string | null>(stored: Text | null | undefined, sent: Sent): Text | Sent =>
  stored && say(stored) === sent ? stored : sent;

export const languageOf = (acceptLanguage: string | null | undefined): Language =>
  acceptLanguage?.toLowerCase().startsWith('zh') ? 'zh' : 'en';
