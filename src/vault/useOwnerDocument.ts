import { useCallback, useEffect, useState } from 'react';
import type { OwnerDocument } from './ownerDocument';

interface Seen<Document> {
  owner: string | null;
  /** Null until it was read for the first time. */
  document: Document | null;
  /** The last reading failed; what was read before still stands. */
  failed: boolean;
}

/** The owner's document, read again after each change. Without an owner there is none. */
export function useOwnerDocument<Document>(
  store: Pick<OwnerDocument<Document>, 'load' | 'subscribe'>,
  owner: string | null,
) {
  const nothing: Seen<Document> = { owner, document: null, failed: false };
  const [seen, setSeen] = useState(nothing);
  const [attempt, setAttempt] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt reads anew
  useEffect(() => {
    if (!owner) return;
    let current = true;
    const load = () => {
      store.load(owner).then(
        (document) => current && setSeen({ owner, document, failed: false }),
        () => {
          if (current)
            setSeen((before) => ({ ...(before.owner === owner ? before : nothing), owner, failed: true }));
        },
      );
    };
    const stop = store.subscribe(owner, load);
    load();
    return () => {
      current = false;
      stop();
    };
  }, [store, owner, attempt]);

  const reload = useCallback(() => setAttempt((before) => before + 1), []);
  const { document, failed } = seen.owner === owner ? seen : nothing;
  return { document, failed, reload };
}
