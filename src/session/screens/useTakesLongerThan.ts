import { useEffect, useState } from 'react';

/** Returns true if `isRunning` has been true for longer than `ms` milliseconds. */
export function useTakesLongerThan(isRunning: boolean, ms: number): boolean {
  const [isLonger, setIsLonger] = useState(false);
  useEffect(() => {
    if (!isRunning) return;
    const timer = setTimeout(() => setIsLonger(true), ms);
    return () => {
      clearTimeout(timer);
      setIsLonger(false);
    };
  }, [isRunning, ms]);
  return isLonger;
}
