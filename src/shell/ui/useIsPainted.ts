import { useLayoutEffect, useState } from 'react';
import { afterNextPaint } from '#core/lib/async.ts';

/**
 * False until the component has been painted, or painted since `state` became true: for work that can wait until after
 * that paint.
 */
export function useIsPainted(state = true): boolean {
  const [isPainted, setIsPainted] = useState(false);
  if (isPainted && !state) setIsPainted(false);
  useLayoutEffect(() => (state ? afterNextPaint(() => setIsPainted(true)).cancel : undefined), [state]);
  return isPainted;
}
