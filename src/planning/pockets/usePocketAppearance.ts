import { useCallback } from 'react';
import { useOwner } from '@/src/session/useOwner';
import { useOwnerDocument } from '@/src/vault/useOwnerDocument';
import type { PocketAppearance, PocketAppearances } from './pocketAppearance';
import { pocketAppearanceStore } from './pocketAppearanceStore';

const none: PocketAppearances = {};

/** The looks that the person chose for pockets; the others have their default look. */
export function usePocketAppearance() {
  const owner = useOwner();
  const { document } = useOwnerDocument(pocketAppearanceStore, owner);
  const save = useCallback(
    (id: string, look: PocketAppearance) => pocketAppearanceStore.save(owner, id, look),
    [owner],
  );
  return { appearances: document ?? none, save };
}
