import { useEffect, useState } from 'react';

/** Seconds that run down to 0, and how to start them. They follow the clock, also while the page sleeps. */
export function useCountdown(): [seconds: number, start: (seconds: number) => void] {
  const [end, setEnd] = useState(0);
  const [seconds, setSeconds] = useState(0);
  const isRunning = seconds > 0;
  useEffect(() => {
    if (!isRunning) return;
    const tick = () => setSeconds(Math.max(0, Math.round((end - Date.now()) / 1000)));
    const timer = setInterval(tick, 1000);
    return () => clearInterval(timer);
  }, [end, isRunning]);
  const start = (wait: number) => {
    setEnd(Date.now() + wait * 1000);
    setSeconds(wait);
  };
  return [seconds, start];
}
