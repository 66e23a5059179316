import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import type { KeepsakeCollection } from './cloudKeepsakes';
import type { KeepsakeShelf } from './keepsakeRepository';
import { collectKeepsakePhotoOrphans } from './keepsakeStore';

/** What stands on a shelf, loaded anew each time the screen gets the focus. */
export function useKeepsakes(shelf: KeepsakeShelf) {
  const nothing: KeepsakeCollection = { items: [], refused: [] };
  const [held, setHeld] = useState({ ...nothing, loading: true, failed: false });
  const [attempt, setAttempt] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt loads anew
  const load = useCallback(() => {
    let wanted = true;
    const change = (news: Partial<typeof held>) => {
      if (wanted) setHeld((before) => ({ ...before, ...news }));
    };
    change({ loading: true, failed: false });
    shelf
      // What is on its way may take a minute: whoever sees items waits for nothing.
      .load((items, refused) => change({ items, refused, loading: items.length === 0 }))
      .then(
        (collection) => {
          change({ ...collection, loading: false });
          void collectKeepsakePhotoOrphans(shelf.owner).catch(() => {});
        },
        () => change({ loading: false, failed: true }),
      );
    return () => {
      wanted = false;
    };
  }, [shelf, attempt]);
  useFocusEffect(load);

  const reload = useCallback(() => setAttempt((before) => before + 1), []);
  return { ...held, reload };
}
