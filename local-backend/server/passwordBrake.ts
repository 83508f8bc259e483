import { context, pause } from './context.ts';
import { keepNewest } from './memory.ts';
import { hashToken, isPassword } from './secrets.ts';
import { atMost } from './turns.ts';

const FREE_TRIES = 5;
const PAUSE = 1000;
const MAX_LINES = 10_000;

/** Tries since the last right password, by a hash of the account and of the network address that they come from. */
const lines = new Map<string, { tries: number; inTurn: ReturnType<typeof atMost> }>();

/**
 * After a few wrong passwords each further one takes a moment, and they wait in line. Nobody is locked out, or others
 * could see to that; from another address one waits in a line of one's own.
 */
export async function isPasswordOf(
  account: string,
  password: string,
  readHash: () => string | undefined,
): Promise<boolean> {
  const key = hashToken(JSON.stringify([account, context().address]));
  const line = lines.get(key) ?? { tries: 0, inTurn: atMost(1) };
  lines.delete(key);
  lines.set(key, line);
  keepNewest(lines, MAX_LINES);
  return line.inTurn(async () => {
    if (line.tries++ >= FREE_TRIES) await pause(PAUSE);
    const hash = readHash();
    // It may be changed while this one is checked.
    const isRight = (await isPassword(password, hash)) && readHash() === hash;
    if (isRight) line.tries = 0;
    return isRight;
  });
}
