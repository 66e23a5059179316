import { assertValid } from '@/src/ledger/documentChecks';
import { ledgerOpening } from './ledgerFacts';
import type { LedgerEntry, LedgerSnapshot } from './ledgerSnapshot';
import type { ScheduleOccurrence } from './schedules';
import type { SettlementLink } from './settlements';

/** As the wallet saw it: below 0 when money went. */
const signedAmount = ({ kind, amount }: LedgerEntry) => (kind === 'expense' ? -amount : amount);

/** Whether an entry is the money of this occurrence, in full. */
const pays = (entry: LedgerEntry, occurrence: ScheduleOccurrence, walletIds: readonly string[]) =>
  entry.kind !== 'transfer' &&
  walletIds.includes(entry.accountId) &&
  (!occurrence.walletId || occurrence.walletId === entry.accountId) &&
  signedAmount(entry) === occurrence.amount;

/** What may have paid an occurrence: entries that the balance contains, and that pay for nothing else yet. */
export function paymentsFor(
  occurrence: ScheduleOccurrence,
  snapshot: LedgerSnapshot,
  walletIds: readonly string[],
  links: readonly SettlementLink[],
): LedgerEntry[] {
  const counted = new Set(ledgerOpening(snapshot, walletIds, occurrence.currency, 0).includedTransactionIds);
  const linked = new Set(links.map(({ transactionId }) => transactionId));
  return snapshot.entries.filter(
    (entry) => counted.has(entry.id) && !linked.has(entry.id) && pays(entry, occurrence, walletIds),
  );
}

/**
 * Which occurrences are paid already, by transactions that the balance contains. Each link must hold against the
 * snapshot: one that does not fails them all, for a forecast would count its money twice or not at all.
 */
export function resolveSettlements(
  snapshot: LedgerSnapshot,
  walletIds: readonly string[],
  currency: string,
  occurrences: readonly ScheduleOccurrence[],
  links: readonly SettlementLink[],
): string[] {
  assertValid(links.length <= 1000, 'Too many settlements');
  const counted = new Set(ledgerOpening(snapshot, walletIds, currency, 0).includedTransactionIds);
  const due = new Map(occurrences.map((occurrence) => [occurrence.id, occurrence]));
  assertValid(due.size === occurrences.length, 'Duplicate occurrence');
  const paying = new Map(
    snapshot.entries.filter(({ id }) => counted.has(id)).map((entry) => [entry.id, entry]),
  );

  return links.map((link) => {
    const occurrence = due.get(link.occurrenceId);
    const entry = paying.get(link.transactionId);
    assertValid(
      occurrence &&
        entry &&
        pays(entry, occurrence, walletIds) &&
        occurrence.currency === currency &&
        link.currency === currency &&
        link.day === occurrence.day &&
        link.amount === occurrence.amount &&
        link.transactionUpdatedAt === entry.updatedAt,
      'Settlement evidence changed or does not match',
    );
    // Each of them settles once.
    due.delete(occurrence.id);
    paying.delete(entry.id);
    return occurrence.id;
  });
}
