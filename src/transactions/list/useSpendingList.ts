import { useMemo } from 'react';
import { useAppTheme } from '@/src/design/appearance';
import type { Transaction } from '@/src/ledger/records';
import { useCurrentId } from '@/src/sync/queue/currentId';
import { useTransactions } from '@/src/sync/TransactionsProvider';
import { useSpendingSplits } from '@/src/sync/useSpendingSplits';
import { categoryParts, withPurchases } from './categoryParts';
import { groupByDay } from './dayGroups';
import { dayLines } from './dayLines';
import { filterTransactions } from './filterTransactions';
import type { ListView } from './listView';
import { spendingFigures } from './spendingFigures';
import { useLookups } from './useLookups';

const none: Transaction[] = [];

/** What the spending tab lists and sums up. A month is cut into days once; a search only picks from them. */
export function useSpendingList(view: ListView, timeZone: string, today: string) {
  const { language } = useAppTheme();
  const { transactions } = useTransactions();
  const { wallets, currencies, categoriesById, categoryNames } = useLookups();
  const { month, day, currency, kind, query, calendar, selectedDay } = view;
  const accountId = useCurrentId(view.accountId);
  const categoryId = useCurrentId(view.categoryId);

  const entries = useMemo(
    () =>
      filterTransactions(transactions, { accountId, month, day, currency, timeZone }, undefined, currencies),
    [transactions, accountId, month, day, currency, timeZone, currencies],
  );
  const counted = useMemo(
    () => (categoryId ? withPurchases(entries, transactions) : none),
    [categoryId, entries, transactions],
  );
  // Asked for by entry: this month is the one on the person's wall, and that of the pockets ends some hours away from it.
  const { splits, loading, error } = useSpendingSplits(counted, '');
  const rows = useMemo(
    () => (categoryId ? categoryParts(entries, categoryId, { transactions, splits }) : entries),
    [categoryId, entries, transactions, splits],
  );
  const days = useMemo(() => groupByDay(rows, timeZone, language, today), [rows, timeZone, language, today]);
  const figures = useMemo(
    () => spendingFigures(days, currencies, currency || 'VND'),
    [days, currencies, currency],
  );

  const shown = useMemo(
    () => (query.trim() || kind ? new Set(filterTransactions(rows, { query, kind }, categoryNames)) : null),
    [rows, query, kind, categoryNames],
  );
  const lines = useMemo(() => {
    const pressed = calendar && selectedDay ? days.filter(({ key }) => key === selectedDay) : days;
    return dayLines(pressed, shown);
  }, [days, shown, calendar, selectedDay]);

  /** Those of split entries, which count when the list is about a category. */
  const parts = { loading, error };
  return { lines, figures, wallets, currencies, categoriesById, parts };
}
