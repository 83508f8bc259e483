import { useEffect, useState } from 'react';

/** Whether a thing is to be rendered: while it is open, and afterwards for as long as its way out takes. */
export function usePresence(isOpen: boolean, exitMs: number): boolean {
  const [isRendered, setIsRendered] = useState(isOpen);
  if (isOpen && !isRendered) setIsRendered(true);
  useEffect(() => {
    if (isOpen || !isRendered) return;
    const timer = setTimeout(() => setIsRendered(false), exitMs);
    return () => clearTimeout(timer);
  }, [isOpen, isRendered, exitMs]);
  return isRendered;
}

/** As a key, it makes content start afresh at each opening, also where that comes before the way out has ended. */
export function useOpeningCount(isOpen: boolean): number {
  const [last, setLast] = useState({ isOpen, count: 0 });
  if (last.isOpen !== isOpen) setLast({ isOpen, count: last.count + Number(isOpen) });
  return last.count;
}
