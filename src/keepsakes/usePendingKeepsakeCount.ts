import { useEffect, useState } from 'react';
import { useAuth } from '@/src/session/useAuth';
import { listKeepsakes, onKeepsakesChanged } from './keepsakeStore';

/** Returns how many keepsakes haven't been sent to the account yet. */
export function usePendingKeepsakeCount(): number {
  const owner = useAuth().session?.user.id;
  const [count, setCount] = useState(0);
  useEffect(() => {
    if (!owner) return;
    let isCurrent = true;
    const updateCount = (changedOwner: string) => {
      if (changedOwner !== owner) return;
      listKeepsakes(owner).then(
        ({ length }) => isCurrent && setCount(length),
        () => {},
      );
    };
    updateCount(owner);
    const unsubscribe = onKeepsakesChanged(updateCount);
    return () => {
      isCurrent = false;
      unsubscribe();
    };
  }, [owner]);
  return count;
}
