import { useEffect, useState } from 'react';

/** True once something has gone on for so long, until it ends. */
export function useLasting(goesOn: boolean, ms: number): boolean {
  const [lasting, setLasting] = useState(false);
  useEffect(() => {
    if (!goesOn) return;
    const timer = setTimeout(() => setLasting(true), ms);
    return () => {
      clearTimeout(timer);
      setLasting(false);
    };
  }, [goesOn, ms]);
  return lasting;
}
