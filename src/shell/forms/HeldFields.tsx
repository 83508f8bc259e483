import { type ReactNode, useLayoutEffect, useRef } from 'react';

/**
 * Fields of a form that closes with the answer to its save. Meanwhile they take no input, since it would be lost with
 * the form; the focus returns if the save fails.
 */
export function HeldFields({ isHeld, children }: { isHeld: boolean; children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null);
  const focused = useRef<Element>(null);
  useLayoutEffect(() => {
    const { activeElement, body } = document;
    if (isHeld) focused.current = activeElement;
    if (box.current) box.current.inert = isHeld;
    if (!isHeld && activeElement === body && focused.current instanceof HTMLElement) focused.current.focus();
  }, [isHeld]);
  return (
    <div ref={box} className="contents">
      {children}
    </div>
  );
}
