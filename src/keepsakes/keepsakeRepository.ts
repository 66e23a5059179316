import { useMemo } from 'react';
import { guestOwnerId } from '@/src/ledger/guestFinance';
import { type AuthSession, useAuth } from '@/src/session/useAuth';
import {
  archiveCloudKeepsake,
  type LoadedKeepsakes,
  type OnKeepsakesUpdate,
  saveCloudKeepsake,
  synchronizeKeepsakes,
} from './cloudKeepsakes';
import type { Keepsake, KeepsakeInput } from './keepsake';
import { deleteKeepsake, listKeepsakes, saveKeepsake } from './keepsakeStore';

/** Loads and saves keepsakes, with or without an account. */
export interface KeepsakeRepository {
  owner: string;
  load(onUpdate: OnKeepsakesUpdate): Promise<LoadedKeepsakes>;
  /** Throws a `KeepsakePendingError` if the keepsake is saved on the device but not yet on the server. */
  save(item: KeepsakeInput): Promise<unknown>;
  remove(item: Keepsake): Promise<void>;
}

const deviceRepository: KeepsakeRepository = {
  owner: guestOwnerId,
  load: async () => ({ items: await listKeepsakes(guestOwnerId), rejectedIds: [] }),
  save: saveKeepsake,
  remove: ({ id }) => deleteKeepsake(id, guestOwnerId),
};

export const createAccountRepository = (session: AuthSession): KeepsakeRepository => {
  const owner = session.user.id;
  return {
    owner,
    load: (onUpdate) => synchronizeKeepsakes(session.access_token, owner, onUpdate),
    // A keepsake without a version number hasn't been sent to the server yet.
    save: (item) =>
      item.id && !item.version ? saveKeepsake(item) : saveCloudKeepsake(session.access_token, owner, item),
    remove: (item) => archiveCloudKeepsake(session.access_token, item),
  };
};

/** Returns the functions that load and save the current user's keepsakes. */
export function useKeepsakeRepository(): KeepsakeRepository {
  const { session } = useAuth();
  return useMemo(() => (session ? createAccountRepository(session) : deviceRepository), [session]);
}
