import { useCallback, useMemo, useSyncExternalStore } from 'react';
import { useOwner } from '@/src/session/useOwner';
import { currentIds } from '@/src/sync/queue/currentId';
import { useOwnerDocument } from '@/src/vault/useOwnerDocument';
import type { PocketAppearance, PocketAppearances } from './pocketAppearance';
import { pocketAppearanceStore } from './pocketAppearanceStore';

/** The looks that the person chose for pockets, by the ids of now; the others have their default look. */
export function usePocketAppearance() {
  const owner = useOwner();
  const { document } = useOwnerDocument(pocketAppearanceStore, owner);
  const ids = useSyncExternalStore(currentIds.subscribe, currentIds.snapshot);
  const appearances = useMemo((): PocketAppearances => {
    const chosen = Object.entries(document ?? {});
    return Object.fromEntries(chosen.map(([id, look]) => [ids.get(id) ?? id, look]));
  }, [document, ids]);
  const save = useCallback(
    (id: string, look: PocketAppearance) => pocketAppearanceStore.save(owner, id, look),
    [owner],
  );
  return { appearances, save };
}
