import { useRef, useState } from 'react';

/**
 * Runs one action at a time and says which. A second tap starts nothing, even when it comes before the first is
 * drawn.
 */
export function useSingleAction<Name extends string>() {
  const running = useRef(false);
  const [busy, setBusy] = useState<Name | null>(null);

  async function run(name: Name, action: () => Promise<unknown>) {
    if (running.current) return;
    running.current = true;
    setBusy(name);
    try {
      await action();
    } finally {
      running.current = false;
      setBusy(null);
    }
  }

  return { busy, run };
}
