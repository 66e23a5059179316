import { useRouter } from 'expo-router';
import { useCallback, useDeferredValue, useState, useSyncExternalStore } from 'react';
import { type ListRenderItem, View } from 'react-native';
import { AppIcon } from '@/src/design/AppIcon';
import { useAppTheme } from '@/src/design/appearance';
import { FloatingAction } from '@/src/design/FloatingAction';
import { routes } from '@/src/design/routes';
import { TandryList } from '@/src/design/TandryList';
import { isMonth, zoneMonth } from '@/src/ledger/months';
import type { Transaction } from '@/src/ledger/records';
import { dayAt } from '@/src/ledger/zoneDays';
import { onForegroundChange } from '@/src/platform/device';
import { useGuestFinance } from '@/src/sync/GuestFinanceProvider';
import { usePullRefresh } from '@/src/sync/SyncProvider';
import { useTransactions } from '@/src/sync/TransactionsProvider';
import { useSumsKnown } from '@/src/sync/useSumsKnown';
import { useTimeZone } from '@/src/sync/useTimeZone';
import { type CopyKey, useFigmaCopy, useTransactionCopy } from '../transactionCopy';
import { ArchiveDialog } from './ArchiveDialog';
import { DayPaperRow } from './DayPaperRow';
import type { DayLine } from './dayLines';
import { filtersCleared, isFiltered, type ListParams, type ListView, openedWith } from './listView';
import { SpendingHeader } from './SpendingHeader';
import { SpendingEmpty, SpendingSkeleton } from './SpendingStates';
import { useSpendingList } from './useSpendingList';
import { writtenEntry } from './writtenEntry';

/** The money of a month, day by day. */
export function SpendingTab({ params }: { params: ListParams }) {
  const { tx } = useTransactionCopy();
  const router = useRouter();
  const timeZone = useTimeZone();
  const today = useSyncExternalStore(onForegroundChange, () => dayAt(new Date().toISOString(), timeZone));
  const { transactions, loading } = useTransactions();
  const { error: unreadable } = useGuestFinance();
  const pullRefresh = usePullRefresh();

  const [view, change] = useListView(params, today.slice(0, 7), timeZone);
  // Whoever types or taps sees it at once; the list follows as soon as it can.
  const listed = useDeferredValue(view);
  const { lines, figures, wallets, currencies, categoriesById, parts } = useSpendingList(
    listed,
    timeZone,
    today,
  );
  // Entries without their wallets have no currency, and would add up to nothing.
  const known = useSumsKnown();
  const [chosen, setChosen] = useState<Transaction | null>(null);
  // The list may show a part of it; it goes as a whole.
  const archived = chosen && transactions.find(({ id }) => id === chosen.id);
  const currency = listed.currency || 'VND';

  const open = useCallback((id: string) => router.push(routes.transaction(id)), [router]);
  const drawLine: ListRenderItem<DayLine> = ({ item: { row, heading, last } }) => (
    <DayPaperRow
      row={row}
      wallet={wallets.get(row.accountId)}
      category={categoriesById.get(row.categoryId ?? '')}
      heading={heading}
      last={last}
      chosen={listed.calendar && listed.selectedDay !== null}
      currency={currency}
      currencies={currencies}
      onOpen={open}
      onArchive={setChosen}
    />
  );

  return (
    <>
      <TandryList
        data={known ? lines : []}
        keyExtractor={({ row }) => row.id}
        renderItem={drawLine}
        onRefresh={pullRefresh}
        ListHeaderComponent={
          <SpendingHeader
            view={view}
            onChange={change}
            panelOpenAtFirst={Boolean(params.categoryId || params.accountId)}
            today={today}
            figures={known && !parts.loading ? figures : null}
            gap={parts.error}
          />
        }
        ListEmptyComponent={
          known ? <Empty view={listed} onChange={change} /> : unreadable ? null : <Loading />
        }
      />
      {(loading && !known) || unreadable ? null : (
        <FloatingAction
          iconOnly
          label={tx('Thêm giao dịch')}
          onPress={() => router.push(routes.newTransaction)}
        />
      )}
      {archived ? (
        <ArchiveDialog
          key={archived.id}
          transaction={archived}
          currency={currencies.get(archived.accountId) ?? 'VND'}
          onClose={() => setChosen(null)}
        />
      ) : null}
    </>
  );
}

function useListView(params: ListParams, currentMonth: string, timeZone: string) {
  const [view, setView] = useState(() => openedWith(params, currentMonth));
  const change = useCallback(
    (patch: Partial<ListView>) => setView((before) => ({ ...before, ...patch })),
    [],
  );
  // An app may stay open for weeks: who looks at this month goes on to the next one with it.
  const [knownMonth, setKnownMonth] = useState(currentMonth);
  if (knownMonth !== currentMonth) {
    setKnownMonth(currentMonth);
    if (view.month === knownMonth) change({ month: currentMonth, selectedDay: null });
  }
  const written = useSyncExternalStore(writtenEntry.subscribe, writtenEntry.snapshot);
  const [knownEntry, setKnownEntry] = useState(written);
  if (knownEntry !== written) {
    setKnownEntry(written);
    if (written) setView(openedWith({ month: zoneMonth(written.occurredAt, timeZone) }, currentMonth));
  }
  return [view, change] as const;
}

function Loading() {
  const copy = useFigmaCopy();
  return (
    <View accessibilityLabel={copy('loadingTransactions')} accessibilityLiveRegion="polite">
      <SpendingSkeleton />
    </View>
  );
}

const nothingOfKind: Partial<Record<string, CopyKey>> = {
  expense: 'emptyExpense',
  income: 'emptyIncome',
  transfer: 'emptyTransfer',
  refund: 'emptyRefund',
};

function Empty({ view, onChange }: { view: ListView; onChange: (patch: Partial<ListView>) => void }) {
  const { colors } = useAppTheme();
  const copy = useFigmaCopy();
  const { tx } = useTransactionCopy();
  if (isFiltered(view) || view.selectedDay) {
    return (
      <SpendingEmpty
        tile={<AppIcon name="magnify" size={24} color={colors.text} />}
        title={copy(nothingOfKind[view.kind] ?? 'emptyFiltered')}
        body={copy('emptyFilteredBody')}
        action={{ label: copy('clearFilters'), onPress: () => onChange(filtersCleared) }}
      />
    );
  }
  return (
    <SpendingEmpty
      art
      title={
        isMonth(view.month)
          ? copy('emptyMonthTitle', { month: Number(view.month.slice(5)) })
          : tx('Chưa có giao dịch nào')
      }
      body={copy('emptyMonthBody')}
    />
  );
}
