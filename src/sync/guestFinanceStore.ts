import { applyGuestMutation } from '@/src/ledger/applyGuestMutation';
import {
  emptyGuestFinance,
  type GuestFinance,
  guestOwnerId,
  restoreGuestFinance,
} from '@/src/ledger/guestFinance';
import type { GuestMutation } from '@/src/ledger/guestMutation';
import { sharedAttempt } from '@/src/platform/sharedAttempt';
import { turns } from '@/src/platform/turns';
import { readOfflineCache, writeOfflineCache } from '@/src/vault/offlineCache';

const resource = 'guest-finance';
const notLoaded = 'Dữ liệu trên thiết bị chưa tải xong.';
const unreadable = 'Không đọc được dữ liệu trên thiết bị. Dữ liệu cũ chưa bị xóa hoặc ghi đè.';

export interface GuestFinanceState {
  data: GuestFinance;
  loading: boolean;
  error: string | null;
}

/** One change, or how to make it from the latest document: two quick changes then build on each other. */
export type GuestChange = GuestMutation | ((latest: GuestFinance) => GuestMutation);

/**
 * Holds the device-only document. Changes come one after another, and each is on the device before anybody sees it.
 * Nothing is written before the stored document was read: what could not be read is never overwritten.
 */
export function createGuestFinanceStore(localMode: boolean) {
  let state: GuestFinanceState = { data: emptyGuestFinance(), loading: localMode, error: null };
  let loaded = false;
  const listeners = new Set<() => void>();
  const inTurn = turns();

  const publish = (change: Partial<GuestFinanceState>) => {
    state = { ...state, ...change };
    for (const listener of listeners) listener();
  };

  const save = async (next: (latest: GuestFinance) => GuestFinance): Promise<GuestFinance> => {
    if (!loaded) throw new Error(state.error ?? notLoaded);
    return inTurn(async () => {
      const data = next(state.data);
      await writeOfflineCache(guestOwnerId, resource, data);
      publish({ data });
      return data;
    });
  };

  return {
    read: () => state,
    subscribe(listener: () => void): () => void {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    load: sharedAttempt(async () => {
      let data: GuestFinance;
      try {
        const stored = await readOfflineCache<Partial<GuestFinance>>(guestOwnerId, resource);
        data = restoreGuestFinance(stored?.value ?? {});
      } catch {
        publish({ error: unreadable, loading: false });
        return;
      }
      loaded = true;
      publish({ data, loading: false });
    }),
    commit: (change: GuestChange): Promise<GuestFinance> =>
      save((latest) =>
        applyGuestMutation(latest, typeof change === 'function' ? change(latest) : change, new Date()),
      ),
    /** Puts a whole document in place of the held one, as it is. */
    replace: async (document: GuestFinance): Promise<void> => {
      await save(() => document);
    },
  };
}
