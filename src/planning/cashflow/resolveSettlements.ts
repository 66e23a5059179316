import { assertValid } from '@/src/ledger/documentChecks';
import { ledgerOpening } from './ledgerFacts';
import type { LedgerEntry, LedgerSnapshot } from './ledgerSnapshot';
import type { ScheduleOccurrence } from './schedules';
import type { SettlementLink } from './settlements';

/** Returns the amount, which is negative for an expense. */
const getSignedAmount = ({ kind, amount }: LedgerEntry) => (kind === 'expense' ? -amount : amount);

/** True if the transaction has the same amount and wallet as the planned payment. */
const matchesPlannedPayment = (
  entry: LedgerEntry,
  occurrence: ScheduleOccurrence,
  walletIds: readonly string[],
) =>
  entry.kind !== 'transfer' &&
  walletIds.includes(entry.accountId) &&
  (!occurrence.walletId || occurrence.walletId === entry.accountId) &&
  getSignedAmount(entry) === occurrence.amount;

/** Returns the transactions that the user can link to a planned payment. */
export function findPaymentCandidates(
  occurrence: ScheduleOccurrence,
  snapshot: LedgerSnapshot,
  walletIds: readonly string[],
  links: readonly SettlementLink[],
): LedgerEntry[] {
  const includedTransactionIds = new Set(
    ledgerOpening(snapshot, walletIds, occurrence.currency, 0).includedTransactionIds,
  );
  const linkedTransactionIds = new Set(links.map(({ transactionId }) => transactionId));
  return snapshot.entries.filter(
    (entry) =>
      includedTransactionIds.has(entry.id) &&
      !linkedTransactionIds.has(entry.id) &&
      matchesPlannedPayment(entry, occurrence, walletIds),
  );
}

/** Returns the ids of the planned payments that are already paid. Throws if a link is invalid. */
export function resolveSettlements(
  snapshot: LedgerSnapshot,
  walletIds: readonly string[],
  currency: string,
  occurrences: readonly ScheduleOccurrence[],
  links: readonly SettlementLink[],
): string[] {
  assertValid(links.length <= 1000, 'Too many settlements');
  const includedTransactionIds = new Set(
    ledgerOpening(snapshot, walletIds, currency, 0).includedTransactionIds,
  );
  const unlinkedOccurrences = new Map(occurrences.map((occurrence) => [occurrence.id, occurrence]));
  assertValid(unlinkedOccurrences.size === occurrences.length, 'Duplicate occurrence');
  const unlinkedTransactions = new Map(
    snapshot.entries.filter(({ id }) => includedTransactionIds.has(id)).map((entry) => [entry.id, entry]),
  );

  return links.map((link) => {
    const occurrence = unlinkedOccurrences.get(link.occurrenceId);
    const entry = unlinkedTransactions.get(link.transactionId);
    assertValid(
      occurrence &&
        entry &&
        matchesPlannedPayment(entry, occurrence, walletIds) &&
        occurrence.currency === currency &&
        link.currency === currency &&
        link.day === occurrence.day &&
        link.amount === occurrence.amount &&
        link.transactionUpdatedAt === entry.updatedAt,
      'Settlement evidence changed or does not match',
    );
    // Each planned payment can have only one transaction.
    unlinkedOccurrences.delete(occurrence.id);
    unlinkedTransactions.delete(entry.id);
    return occurrence.id;
  });
}
