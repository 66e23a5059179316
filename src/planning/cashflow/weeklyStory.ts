import { assertValid } from '@/src/ledger/documentChecks';
import { isMoney } from '@/src/ledger/money';
import { addDays, getDayAt } from '@/src/ledger/timeZoneDays';
import { ledgerOpening } from './ledgerFacts';
import type { LedgerEntry, LedgerSnapshot } from './ledgerSnapshot';

/** The income and expenses since Monday. */
export interface WeeklyStory {
  weekStart: string;
  throughDay: string;
  income: number;
  expenses: number;
  refunds: number;
  /** Transfers into the selected wallets, minus transfers to other wallets. */
  transferNet: number;
  net: number;
  /** The ids of this week's transactions. */
  transactionIds: string[];
}

function checkWeeklyTotal(sum: number): number {
  assertValid(isMoney(sum), 'Weekly total overflow');
  return sum;
}

/** Calculates the income and expenses since Monday. */
export function buildWeeklyStory(
  snapshot: LedgerSnapshot,
  selectedAccountIds: readonly string[],
  currency: string,
): WeeklyStory {
  const includedTransactionIds = new Set(
    ledgerOpening(snapshot, selectedAccountIds, currency, 0).includedTransactionIds,
  );
  const throughDay = getDayAt(snapshot.asOf, 'UTC');
  const daysSinceMonday = (new Date(throughDay).getUTCDay() + 6) % 7;
  const weekStart = addDays(throughDay, -daysSinceMonday);
  const weekStartTime = Date.parse(weekStart);
  const entries = snapshot.entries.filter(
    ({ id, occurredAt }) => includedTransactionIds.has(id) && Date.parse(occurredAt) >= weekStartTime,
  );

  const totalsByKind: Record<LedgerEntry['kind'], number> = { income: 0, expense: 0, refund: 0, transfer: 0 };
  const isWalletSelected = (walletId: string | null) =>
    walletId !== null && selectedAccountIds.includes(walletId);
  for (const { kind, amount, accountId, destinationAccountId } of entries) {
    const outgoingAmount = kind === 'transfer' && isWalletSelected(accountId) ? amount : 0;
    const incomingAmount = kind !== 'transfer' || isWalletSelected(destinationAccountId) ? amount : 0;
    totalsByKind[kind] = checkWeeklyTotal(totalsByKind[kind] + incomingAmount - outgoingAmount);
  }
  return {
    weekStart,
    throughDay,
    income: totalsByKind.income,
    expenses: totalsByKind.expense,
    refunds: totalsByKind.refund,
    transferNet: totalsByKind.transfer,
    net: checkWeeklyTotal(
      totalsByKind.income - totalsByKind.expense + totalsByKind.refund + totalsByKind.transfer,
    ),
    transactionIds: entries.map(({ id }) => id),
  };
}
