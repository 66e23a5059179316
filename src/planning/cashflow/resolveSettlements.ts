import { demand } from '@/src/learning/documentChecks';
import { ledgerOpening } from './ledgerFacts';
import type { LedgerEntry, LedgerSnapshot } from './ledgerSnapshot';
import type { ScheduleOccurrence } from './schedules';
import type { SettlementLink } from './settlements';

/** As the wallet saw it: below 0 when money went. */
export const signedAmount = ({ kind, amount }: LedgerEntry) => (kind === 'expense' ? -amount : amount);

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
  demand(links.length <= 1000, 'Too many settlements');
  const counted = new Set(ledgerOpening(snapshot, walletIds, currency, 0).includedTransactionIds);
  const due = new Map(occurrences.map((occurrence) => [occurrence.id, occurrence]));
  demand(due.size === occurrences.length, 'Duplicate occurrence');
  const paying = new Map(
    snapshot.entries.filter(({ id }) => counted.has(id)).map((entry) => [entry.id, entry]),
  );

  return links.map((link) => {
    const occurrence = due.get(link.occurrenceId);
    const entry = paying.get(link.transactionId);
    demand(
      occurrence &&
        entry &&
        walletIds.includes(entry.accountId) &&
        entry.kind !== 'transfer' &&
        (!occurrence.walletId || occurrence.walletId === entry.accountId) &&
        occurrence.currency === currency &&
        link.currency === currency &&
        link.day === occurrence.day &&
        link.amount === occurrence.amount &&
        link.transactionUpdatedAt === entry.updatedAt &&
        signedAmount(entry) === occurrence.amount,
      'Settlement evidence changed or does not match',
    );
    // Each of them settles once.
    due.delete(occurrence.id);
    paying.delete(entry.id);
    return occurrence.id;
  });
}
