import { useCallback, useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import type { TandryApiClient } from '@/src/session/apiClient';
import { useAuth } from '@/src/session/useAuth';
import type { CollectionRecord, CollectionRules, CollectionWrites } from './collectionRules';
import { useGuestFinance } from './GuestFinanceProvider';
import { guestWrites } from './guestWrites';
import { createRecordList } from './recordList';
import { serverWrites } from './serverWrites';
import { type Loadable, type LoadRules, useServerLoad } from './useServerLoad';

type Expecting = { expectedVersion: number };

/** The records of one kind, signed in or in device-only mode, and how they change. */
export function useRecords<Item extends CollectionRecord, Create, Update extends Expecting>(
  rules: CollectionRules<Item, Create>,
) {
  const { session, localMode } = useAuth();
  const { data, commit, loading, error } = useGuestFinance();
  const [list] = useState(() => createRecordList<Item, Create>(session?.user.id ?? null, rules));
  const held = useSyncExternalStore(list.subscribe, list.read);
  useEffect(() => list.start(), [list]);

  const writes = useMemo<CollectionWrites<Item, Create, Update>>(
    () => (localMode ? guestWrites(rules, commit) : serverWrites(rules, session, list)),
    [localMode, rules, commit, session, list],
  );
  return {
    records: localMode ? (data[rules.list] as Item[]) : held.records,
    known: localMode ? !loading && !error : held.known,
    list,
    writes,
  };
}

export interface Known {
  /**
   * Whether this is all there is: the device's store or the server has told it. Until then anything may be missing, and a
   * sum or "nothing there" would be made up.
   */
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
  const { records, known, list, writes } = useRecords<Item, Create, Update>(rules);
  const load = useCallback(
    async (api: TandryApiClient, token: string) => {
      const answer = list.ask();
      answer((await rules.fetch(api, token))[rules.list]);
    },
    [list, rules],
  );
  const { loading, error, refresh } = useServerLoad(rules, load);
  return useMemo(() => {
    const named = { [rules.list]: records } as Record<List, Item[]>;
    return { ...named, known, loading, error, refresh, ...writes };
  }, [rules, records, known, loading, error, refresh, writes]);
}
