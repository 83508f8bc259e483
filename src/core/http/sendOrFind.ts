import { sleep } from '#core/lib/async.ts';
import { isRefusal } from './apiError.ts';

const PATIENCE_MS = 5000;

/**
 * Sends a change. One whose answer is lost may have been made all the same: `findMade` looks for it before it counts as
 * failed, since whoever reads "failed" makes it again.
 */
export async function sendOrFind<Answer>(
  send: () => Promise<Answer>,
  findMade: () => Promise<Answer | undefined>,
): Promise<Answer> {
  try {
    return await send();
  } catch (error) {
    if (isRefusal(error)) throw error;
    const made = await Promise.race([findMade(), sleep(PATIENCE_MS)]).catch(() => {});
    if (!made) throw error;
    return made;
  }
}
