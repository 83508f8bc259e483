import { use, useLayoutEffect, useMemo, useRef, type ReactNode } from 'react';
import { UNSAFE_NavigationContext as NavigationContext } from 'react-router';
import { PageActivityContext } from './pageActivity.ts';

/**
 * Tells the page of a layer whether it is in view, and holds its navigations back while it is not: a redirect drawn
 * there, or an answer that comes late, must not move the whole application. A redirect that still stands when the page
 * comes into view again is done then.
 */
export function LayerActivity({ isActive, children }: { isActive: boolean; children: ReactNode }) {
  const router = use(NavigationContext);
  const isInView = useRef(isActive);
  useLayoutEffect(() => {
    isInView.current = isActive;
  }, [isActive]);

  const guarded = useMemo(() => {
    const { navigator } = router;
    const whenInView =
      <Args extends unknown[]>(move: (...args: Args) => void) =>
      (...args: Args) => {
        if (isInView.current) move(...args);
      };
    return {
      ...router,
      navigator: {
        ...navigator,
        push: whenInView(navigator.push.bind(navigator)),
        replace: whenInView(navigator.replace.bind(navigator)),
        go: whenInView(navigator.go.bind(navigator)),
      },
    };
    // A new navigator makes the redirects below run again, hence also for each change of isActive.
    // oxlint-disable-next-line react/exhaustive-deps
  }, [router, isActive]);

  return (
    <PageActivityContext value={isActive}>
      <NavigationContext value={guarded}>{children}</NavigationContext>
    </PageActivityContext>
  );
}
