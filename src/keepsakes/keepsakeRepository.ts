import { useMemo } from 'react';
import { guestOwnerId } from '@/src/ledger/guestFinance';
import { type AuthSession, useAuth } from '@/src/session/useAuth';
import {
  archiveCloudKeepsake,
  type KeepsakeCollection,
  type ShowKeepsakes,
  saveCloudKeepsake,
  synchronizeKeepsakes,
} from './cloudKeepsakes';
import type { Keepsake, KeepsakeInput } from './keepsake';
import { deleteKeepsake, listKeepsakes, saveKeepsake } from './keepsakeStore';

/** Where a person's keepsakes stand: on this device alone, or in an account. */
export interface KeepsakeShelf {
  owner: string;
  load(show: ShowKeepsakes): Promise<KeepsakeCollection>;
  /** Fails with a `KeepsakePendingError` when the item is safe on the device, but not yet in the account. */
  save(item: KeepsakeInput): Promise<unknown>;
  remove(item: Keepsake): Promise<void>;
}

const deviceShelf: KeepsakeShelf = {
  owner: guestOwnerId,
  load: async () => ({ items: await listKeepsakes(guestOwnerId), refused: [] }),
  save: saveKeepsake,
  remove: ({ id }) => deleteKeepsake(id, guestOwnerId),
};

export const accountShelf = (session: AuthSession): KeepsakeShelf => {
  const owner = session.user.id;
  return {
    owner,
    load: (show) => synchronizeKeepsakes(session.access_token, owner, show),
    // An item that the server has never confirmed is sent with the next load.
    save: (item) =>
      item.id && !item.version ? saveKeepsake(item) : saveCloudKeepsake(session.access_token, owner, item),
    remove: (item) => archiveCloudKeepsake(session.access_token, item),
  };
};

/** The shelf of whoever is there. */
export function useShelf(): KeepsakeShelf {
  const { session } = useAuth();
  return useMemo(() => (session ? accountShelf(session) : deviceShelf), [session]);
}
