import { type ComponentType, useEffect, useState } from 'react';
import { sleep } from '#core/lib/async.ts';

const RETRY_MS = 3000;

/**
 * A part of a page whose code is fetched when it is first shown. Without a network its place stays empty, and the page
 * around it works on.
 */
export function latePart<P extends object>(load: () => Promise<ComponentType<P>>, Fallback?: ComponentType<P>) {
  let Part: ComponentType<P> | undefined;
  function LatePart(props: P) {
    const [Loaded, setLoaded] = useState(() => Part);
    useEffect(() => {
      let isShown = true;
      async function fetchPart() {
        while (isShown && !Part) {
          Part = await load().catch(() => undefined);
          if (!Part) await sleep(RETRY_MS);
        }
        if (isShown) setLoaded(() => Part);
      }
      void fetchPart();
      return () => {
        isShown = false;
      };
    }, []);
    if (Loaded) return <Loaded {...props} />;
    return Fallback && <Fallback {...props} />;
  }
  return Object.assign(LatePart, { preload: load });
}
