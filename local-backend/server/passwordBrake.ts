import { pause } from './context.ts';
import { hashToken, isPassword } from './secrets.ts';

const FREE_TRIES = 5;
const PAUSE = 1000;
const MAX_ACCOUNTS = 10_000;

/** Tries since the last right password, by a hash of the account. */
const tries = new Map<string, number>();

/** After a few wrong passwords each further one takes a moment. Nobody is locked out, or others could see to that. */
export async function isPasswordOf(account: string, password: string, hash: string | undefined): Promise<boolean> {
  const key = hashToken(account);
  const before = tries.get(key) ?? 0;
  const [oldest] = tries.keys();
  if (tries.size >= MAX_ACCOUNTS && oldest) tries.delete(oldest);
  // Counted ahead, so that tries side by side don't pass for one.
  tries.set(key, before + 1);
  if (before >= FREE_TRIES) await pause(PAUSE);
  const isRight = await isPassword(password, hash);
  if (isRight) tries.delete(key);
  return isRight;
}
