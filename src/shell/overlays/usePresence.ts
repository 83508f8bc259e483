import { useEffect, useState } from 'react';

/** Whether a thing is to be rendered: while it is open, and afterwards for as long as its way out takes. */
export function usePresence(isOpen: boolean, exitMs: number): boolean {
  const [isDrawn, setIsDrawn] = useState(isOpen);
  if (isOpen && !isDrawn) setIsDrawn(true);
  useEffect(() => {
    if (isOpen || !isDrawn) return;
    const timer = setTimeout(() => setIsDrawn(false), exitMs);
    return () => clearTimeout(timer);
  }, [isOpen, isDrawn, exitMs]);
  return isDrawn;
}
