/*
 * Keeps a `Date` in state and renews it from a timer, on return to the foreground, and during a
 * render that brings a new `dependency`.
 */
import { useEffect, useState } from 'react';
import { onForegroundChange } from '@/src/platform/device';

/** Returns the current time. It is updated every minute, and when `dependency` changes. */
export function useNow(dependency: unknown): Date {
  const [state, setState] = useState(() => ({ now: new Date(), dependency }));
  useEffect(() => {
    const update = () => setState((before) => ({ ...before, now: new Date() }));
    const updateTimer = setInterval(update, 60_000);
    const stopListening = onForegroundChange((foreground) => foreground && update());
    return () => {
      clearInterval(updateTimer);
      stopListening();
    };
  }, []);
  if (state.dependency === dependency) return state.now;
  const now = new Date();
  // Setting state while rendering makes React render again at once; storing the new `dependency`
  // as well ends the repetition.
  setState({ now, dependency });
  return now;
}
