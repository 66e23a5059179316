import { assertValid } from '@/src/ledger/documentChecks';
import { isMoney } from '@/src/ledger/money';
import { addDays, dayAt } from '@/src/ledger/timeZoneDays';
import { ledgerOpening } from './ledgerFacts';
import type { LedgerEntry, LedgerSnapshot } from './ledgerSnapshot';

/** What happened since Monday, in the smallest unit of the currency. Weeks and days are those of UTC. */
export interface WeeklyStory {
  weekStart: string;
  throughDay: string;
  income: number;
  expenses: number;
  refunds: number;
  /** What came from wallets outside the selection, less what went there. */
  transferNet: number;
  net: number;
  /** The transactions that it tells of, in the order of the snapshot. */
  transactionIds: string[];
}

function total(sum: number): number {
  assertValid(isMoney(sum), 'Weekly total overflow');
  return sum;
}

/** Tells the week up to the moment of the snapshot, which may lie in the middle of it. */
export function buildWeeklyStory(
  snapshot: LedgerSnapshot,
  selectedAccountIds: readonly string[],
  currency: string,
): WeeklyStory {
  const counted = new Set(ledgerOpening(snapshot, selectedAccountIds, currency, 0).includedTransactionIds);
  const throughDay = dayAt(snapshot.asOf, 'UTC');
  const daysSinceMonday = (new Date(throughDay).getUTCDay() + 6) % 7;
  const weekStart = addDays(throughDay, -daysSinceMonday);
  const start = Date.parse(weekStart);
  const entries = snapshot.entries.filter(
    ({ id, occurredAt }) => counted.has(id) && Date.parse(occurredAt) >= start,
  );

  const sums: Record<LedgerEntry['kind'], number> = { income: 0, expense: 0, refund: 0, transfer: 0 };
  const holds = (walletId: string | null) => walletId !== null && selectedAccountIds.includes(walletId);
  for (const { kind, amount, accountId, destinationAccountId } of entries) {
    const left = kind === 'transfer' && holds(accountId) ? amount : 0;
    const arrived = kind !== 'transfer' || holds(destinationAccountId) ? amount : 0;
    sums[kind] = total(sums[kind] + arrived - left);
  }
  return {
    weekStart,
    throughDay,
    income: sums.income,
    expenses: sums.expense,
    refunds: sums.refund,
    transferNet: sums.transfer,
    net: total(sums.income - sums.expense + sums.refund + sums.transfer),
    transactionIds: entries.map(({ id }) => id),
  };
}
