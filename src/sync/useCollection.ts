import { useCallback, useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import type { TandryApiClient } from '@/src/session/apiClient';
import { useAuth } from '@/src/session/useAuth';
import { createCachedCell } from './cachedCell';
import type { CollectionRecord, CollectionRules, CollectionWrites } from './collectionRules';
import { useGuestFinance } from './GuestFinanceProvider';
import { guestWrites } from './guestWrites';
import { serverWrites } from './serverWrites';
import { type Loadable, type LoadRules, useServerLoad } from './useServerLoad';
import { findWaitingChanges } from './waitingChanges';

type Expecting = { expectedVersion: number };

/** The records of one kind, signed in or in device-only mode, and how they change. */
export function useRecords<Item extends CollectionRecord, Create, Update extends Expecting>(
  rules: CollectionRules<Item, Create>,
) {
  const { session, localMode } = useAuth();
  const { data, commit, loading, error } = useGuestFinance();
  const [cell] = useState(() => createCachedCell<Item[]>(session?.user.id ?? null, rules.list, []));
  const held = useSyncExternalStore(cell.subscribe, cell.read);

  useEffect(() => {
    void cell.restore();
  }, [cell]);
  useEffect(() => {
    if (session) void cell.keepInView(findWaitingChanges(rules, session.user.id));
  }, [cell, rules, session]);

  const writes = useMemo<CollectionWrites<Item, Create, Update>>(
    () => (localMode ? guestWrites(rules, commit) : serverWrites(rules, session, cell)),
    [localMode, rules, commit, session, cell],
  );
  return {
    records: localMode ? (data[rules.list] as Item[]) : held,
    known: localMode ? !loading && !error : cell.isKnown(),
    cell,
    writes,
  };
}

export interface Known {
  /** Whether an empty list means that there are no records: the device or the server has said so. */
  known: boolean;
}

/** What a container of one kind of record gives: the list under its own name, and what can be done with it. */
export type Collection<List extends string, Item, Create, Update> = Record<List, Item[]> &
  Known &
  Loadable &
  CollectionWrites<Item, Create, Update>;

export interface CollectionLoad<List extends string, Item extends CollectionRecord, Create>
  extends CollectionRules<Item, Create>,
    LoadRules {
  list: List & CollectionRules<Item, Create>['list'];
  fetch(api: TandryApiClient, token: string): Promise<Record<List, Item[]>>;
}

export function useCollection<
  List extends string,
  Item extends CollectionRecord,
  Create,
  Update extends Expecting,
>(rules: CollectionLoad<List, Item, Create>): Collection<List, Item, Create, Update> {
  const { records, known, cell, writes } = useRecords<Item, Create, Update>(rules);
  const load = useCallback(
    async (api: TandryApiClient, token: string) => {
      const answer = cell.ask();
      answer((await rules.fetch(api, token))[rules.list]);
    },
    [cell, rules],
  );
  const { loading, error, refresh } = useServerLoad(rules, load);
  return useMemo(() => {
    const list = { [rules.list]: records } as Record<List, Item[]>;
    return { ...list, known, loading, error, refresh, ...writes };
  }, [rules, records, known, loading, error, refresh, writes]);
}
