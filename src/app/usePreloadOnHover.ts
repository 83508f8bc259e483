import { useEffect } from 'react';
import { pageAt, preloadPage, type RouteTable } from './routeTable.tsx';

/** Where an element leads: a link says so itself, any other element with `data-preload`. */
function destinationOf(target: EventTarget | null): string | undefined {
  const element = target instanceof Element ? target.closest('a[href], [data-preload]') : null;
  if (element instanceof HTMLAnchorElement) return element.origin === location.origin ? element.pathname : undefined;
  return element?.getAttribute('data-preload') ?? undefined;
}

/** Fetches a page of the table as soon as what leads to it is hovered, touched or focused. */
export function usePreloadOnHover(pages: RouteTable, basename?: string): void {
  useEffect(() => {
    const preloadDestination = ({ target }: Event) => {
      const path = destinationOf(target);
      if (path) void preloadPage(pageAt(pages, path, basename));
    };
    const listening = new AbortController();
    // A finger that comes down raises "pointerover" too.
    document.addEventListener('pointerover', preloadDestination, { signal: listening.signal });
    document.addEventListener('focusin', preloadDestination, { signal: listening.signal });
    return () => listening.abort();
  }, [pages, basename]);
}
