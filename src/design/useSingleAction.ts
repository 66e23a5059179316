import { useCallback, useRef, useState } from 'react';

/**
 * Runs only one action at a time and ignores further calls. An action that leaves the screen must return 'left', so
 * that no other action can start.
 */
export function useSingleAction<Name extends string>() {
  const isRunning = useRef(false);
  const [busy, setBusy] = useState<Name | null>(null);

  const run = useCallback(async (name: Name, action: () => Promise<unknown>) => {
    if (isRunning.current) return;
    isRunning.current = true;
    setBusy(name);
    let actionResult: unknown;
    try {
      actionResult = await action();
    } finally {
      if (actionResult !== 'left') {
        isRunning.current = false;
        setBusy(null);
      }
    }
  }, []);

  return { busy, run };
}
