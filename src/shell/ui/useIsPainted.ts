import { useLayoutEffect, useState } from 'react';
import { afterNextPaint } from '#core/lib/async.ts';

/** False until the component has been painted: for work that can wait until after that paint. */
export function useIsPainted(): boolean {
  const [isPainted, setIsPainted] = useState(false);
  useLayoutEffect(() => afterNextPaint(() => setIsPainted(true)).cancel, []);
  return isPainted;
}
