import { useEffect, useState } from 'react';
import { useAuth } from '@/src/session/useAuth';
import { listKeepsakes, onKeepsakesChanged } from './keepsakeStore';

/** How many keepsakes of an account are on this device alone. */
export function useWaitingKeepsakes(): number {
  const owner = useAuth().session?.user.id;
  const [count, setCount] = useState(0);
  useEffect(() => {
    if (!owner) return;
    let here = true;
    const look = (changed: string) => {
      if (changed !== owner) return;
      listKeepsakes(owner).then(
        ({ length }) => here && setCount(length),
        () => {},
      );
    };
    look(owner);
    const stop = onKeepsakesChanged(look);
    return () => {
      here = false;
      stop();
    };
  }, [owner]);
  return count;
}
