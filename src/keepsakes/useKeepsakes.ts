import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import type { LoadedKeepsakes } from './cloudKeepsakes';
import type { KeepsakeRepository } from './keepsakeRepository';
import { collectKeepsakePhotoOrphans } from './keepsakeStore';

/** Loads the keepsakes each time the user opens the screen. */
export function useKeepsakes(repository: KeepsakeRepository) {
  const noKeepsakes: LoadedKeepsakes = { items: [], rejectedIds: [] };
  const [state, setState] = useState({ ...noKeepsakes, loading: true, loadFailed: false });
  const [attempt, setAttempt] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt loads the list again
  const load = useCallback(() => {
    let isCurrent = true;
    const updateState = (changes: Partial<typeof state>) => {
      if (isCurrent) setState((previous) => ({ ...previous, ...changes }));
    };
    updateState({ loading: true, loadFailed: false });
    repository
      // The loading message disappears as soon as there are keepsakes to show.
      .load((items, rejectedIds) => updateState({ items, rejectedIds, loading: items.length === 0 }))
      .then(
        (collection) => {
          updateState({ ...collection, loading: false });
          void collectKeepsakePhotoOrphans(repository.owner).catch(() => {});
        },
        () => updateState({ loading: false, loadFailed: true }),
      );
    return () => {
      isCurrent = false;
    };
  }, [repository, attempt]);
  useFocusEffect(load);

  const reload = useCallback(() => setAttempt((previous) => previous + 1), []);
  return { ...state, reload };
}
