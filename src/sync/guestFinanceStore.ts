import { applyGuestMutation } from '@/src/ledger/applyGuestMutation';
import {
  emptyGuestFinance,
  type GuestFinance,
  guestOwnerId,
  restoreGuestFinance,
} from '@/src/ledger/guestFinance';
import type { GuestMutation } from '@/src/ledger/guestMutation';
import { sharedAttempt } from '@/src/platform/sharedAttempt';
import { createSnapshotStore } from '@/src/platform/snapshotStore';
import { turns } from '@/src/platform/turns';
import { readOfflineCache, writeOfflineCaches } from '@/src/vault/offlineCache';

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

export interface ReplaceOptions {
  /** Also in place of a document that can't be read, for a person who has asked for it in so many words. */
  evenUnread?: boolean;
  /** What the sealed cache must hold from the same moment on, by resource. */
  alongside?: Record<string, unknown>;
}

interface Asked {
  change(latest: GuestFinance): GuestFinance;
  alongside: Record<string, unknown>;
  resolve(after: GuestFinance): void;
  reject(reason: unknown): void;
}

/**
 * Holds the device-only document. Changes come one after another, and each is on the device before anybody sees it. All
 * that were asked for since the last write go into the next one together: 500 changes take no longer than one.
 * Nothing is written before the stored document was read: no change overwrites what could not be read.
 */
export function createGuestFinanceStore(localMode: boolean) {
  const store = createSnapshotStore<GuestFinanceState>({
    data: emptyGuestFinance(),
    loading: localMode,
    error: null,
  });
  const publish = (change: Partial<GuestFinanceState>) => store.publish({ ...store.snapshot(), ...change });
  let loaded = false;
  const inTurn = turns();
  /** For the next write. */
  let asked: Asked[] = [];

  const save = async (
    change: Asked['change'],
    canChange = loaded,
    alongside: Asked['alongside'] = {},
  ): Promise<GuestFinance> => {
    if (!canChange) throw new Error(store.snapshot().error ?? notLoaded);
    return new Promise((resolve, reject) => {
      asked.push({ change, alongside, resolve, reject });
      if (asked.length === 1) void inTurn(writeAsked);
    });
  };

  /** A change that is refused leaves the others alone; one that can't be written takes them along. */
  const writeAsked = async (): Promise<void> => {
    const together = asked;
    asked = [];
    let { data } = store.snapshot();
    const applied = together.flatMap(({ change, resolve, reject }) => {
      try {
        data = change(data);
      } catch (refusal) {
        reject(refusal);
        return [];
      }
      const after = data;
      return { confirm: () => resolve(after), reject };
    });
    if (applied.length === 0) return;
    try {
      const alongside = Object.assign({}, ...together.map((each) => each.alongside));
      await writeOfflineCaches(guestOwnerId, { ...alongside, [resource]: data });
    } catch (failure) {
      for (const { reject } of applied) reject(failure);
      return;
    }
    publish({ data });
    for (const { confirm } of applied) confirm();
  };

  return {
    read: store.snapshot,
    subscribe: store.subscribe,
    /** Fails when the document cannot be read; it may be tried again then. */
    load: sharedAttempt(async () => {
      if (store.snapshot().error) publish({ error: null, loading: true });
      let data: GuestFinance;
      try {
        const stored = await readOfflineCache<Partial<GuestFinance>>(guestOwnerId, resource);
        data = restoreGuestFinance(stored?.value ?? {});
      } catch (error) {
        publish({ error: unreadable, loading: false });
        throw error;
      }
      loaded = true;
      publish({ data, loading: false });
    }),
    commit: (change: GuestChange): Promise<GuestFinance> =>
      save((latest) =>
        applyGuestMutation(latest, typeof change === 'function' ? change(latest) : change, new Date()),
      ),
    /** Puts a whole document in place of the held one, as it is. */
    replace: async (
      document: GuestFinance,
      { evenUnread = false, alongside }: ReplaceOptions = {},
    ): Promise<void> => {
      await save(() => document, loaded || (evenUnread && store.snapshot().error !== null), alongside);
      loaded = true;
      publish({ error: null });
    },
  };
}
