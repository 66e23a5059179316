import { useCallback, useRef, useState } from 'react';

/** Runs only one action at a time. An action must return 'left' if it opens another screen. */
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
