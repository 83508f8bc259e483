import { type ReactNode, useLayoutEffect, useRef } from 'react';

/**
 * For a form that closes once it is saved: what was typed into it during the save would be lost, so its fields are inert
 * until then. If the save fails, the focus returns.
 */
export function InertFields({ isInert, children }: { isInert: boolean; children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null);
  const focused = useRef<Element>(null);
  useLayoutEffect(() => {
    const { activeElement, body } = document;
    if (isInert) focused.current = activeElement;
    if (box.current) box.current.inert = isInert;
    if (!isInert && activeElement === body && focused.current instanceof HTMLElement) focused.current.focus();
  }, [isInert]);
  return (
    <div ref={box} className="contents">
      {children}
    </div>
  );
}
