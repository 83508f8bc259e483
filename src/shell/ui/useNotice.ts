import { useCallback, useEffect, useState } from 'react';

/** A short message that goes by itself after `ms`; a newer one takes its place and its time. */
export function useNotice(ms: number): [notice: string | null, show: (message: string | null) => void] {
  const [notice, setNotice] = useState<{ message: string | null }>({ message: null });
  useEffect(() => {
    if (!notice.message) return;
    const timer = setTimeout(() => setNotice({ message: null }), ms);
    return () => clearTimeout(timer);
  }, [notice, ms]);
  const show = useCallback((message: string | null) => setNotice({ message }), []);
  return [notice.message, show];
}
