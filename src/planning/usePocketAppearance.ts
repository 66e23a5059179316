import { useCallback, useEffect, useState } from 'react';
import { guestOwnerId } from '@/src/ledger/guestFinance';
import { useAuth } from '@/src/session/useAuth';
import type { PocketAppearance, PocketAppearances } from './pocketAppearance';
import { pocketAppearanceStore } from './pocketAppearanceStore';

const none: PocketAppearances = {};

/** The looks that the person chose for pockets; the others have their default look. */
export function usePocketAppearance() {
  const { session, localMode } = useAuth();
  const owner = session?.user.id ?? (localMode ? guestOwnerId : null);
  const [loaded, setLoaded] = useState({ owner, appearances: none });

  useEffect(() => {
    if (!owner) return;
    let current = true;
    const load = () => {
      pocketAppearanceStore.load(owner).then(
        (appearances) => {
          if (current) setLoaded({ owner, appearances });
        },
        // What is shown stays.
        () => {},
      );
    };
    const stop = pocketAppearanceStore.subscribe(owner, load);
    load();
    return () => {
      current = false;
      stop();
    };
  }, [owner]);

  const save = useCallback(
    (id: string, look: PocketAppearance) => pocketAppearanceStore.save(owner, id, look),
    [owner],
  );
  return { appearances: loaded.owner === owner ? loaded.appearances : none, save };
}
