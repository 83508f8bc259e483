import { fieldsOf } from '#core/lib/read.ts';

/* A browser's back can't be cancelled. An extra history entry with the page's own address absorbs it. */

export const isOnGuardEntry = (): boolean => fieldsOf(history.state).veskCharCreateGuard === true;

/** The router's state is copied, so that it sees no change of page and still knows whether there is a way back. */
export function pushGuardEntry(): void {
  if (!isOnGuardEntry()) history.pushState({ ...fieldsOf(history.state), veskCharCreateGuard: true }, '');
}

/** Ends once the page's own entry is the current one again. */
export async function popGuardEntry(): Promise<void> {
  if (!isOnGuardEntry()) return;
  await new Promise((resolve) => {
    window.addEventListener('popstate', resolve, { once: true });
    history.back();
  });
}
