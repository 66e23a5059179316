import { useCallback, useRef, useState } from 'react';

/**
 * Runs one action at a time and says which. A second tap starts nothing, even when it comes before the first is
 * drawn. An action that ends by going to another screen gives 'left': a screen on its way out takes no further tap.
 */
export function useSingleAction<Name extends string>() {
  const running = useRef(false);
  const [busy, setBusy] = useState<Name | null>(null);

  const run = useCallback(async (name: Name, action: () => Promise<unknown>) => {
    if (running.current) return;
    running.current = true;
    setBusy(name);
    let end: unknown;
    try {
      end = await action();
    } finally {
      if (end !== 'left') {
        running.current = false;
        setBusy(null);
      }
    }
  }, []);

  return { busy, run };
}
