import { useCallback, useEffect, useRef } from 'react';
import { isForeground, onForegroundChange } from '@/src/platform/device';

/** For work that takes its time: whether the person who began it has stayed. */
export interface Stay {
  /** Ends when the card closes. */
  signal: AbortSignal;
  /** The card is open, and the app has not been left since. */
  isHere(): boolean;
}

/** Call what it gives at the beginning of the work. */
export function useStay(): () => Stay {
  const closing = useRef<AbortController>(null);
  const absences = useRef(0);

  useEffect(() => {
    const card = new AbortController();
    closing.current = card;
    const stopListening = onForegroundChange(() => {
      absences.current += 1;
    });
    return () => {
      stopListening();
      card.abort();
    };
  }, []);

  return useCallback(() => {
    const { signal } = closing.current!;
    const begun = absences.current;
    return { signal, isHere: () => !signal.aborted && isForeground() && absences.current === begun };
  }, []);
}
