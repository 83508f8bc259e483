import { useLayoutEffect, useState } from 'react';
import { afterNextPaint } from '#core/lib/async.ts';

/**
 * False until the component has been painted once, or once since `state` came to hold: for work that this paint need not
 * wait for.
 */
export function useIsPainted(state = true): boolean {
  const [isPainted, setIsPainted] = useState(false);
  if (isPainted && !state) setIsPainted(false);
  useLayoutEffect(() => (state ? afterNextPaint(() => setIsPainted(true)).cancel : undefined), [state]);
  return isPainted;
}
