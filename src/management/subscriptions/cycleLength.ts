import type { SubscriptionCadence } from '@/src/ledger/records';

/**
 * How long one cycle is: 'week', or a number of months. Due dates are counted with the `cycleMonths` of the record, which
 * may differ from this number.
 */
export function cycleLength(cadence: SubscriptionCadence, cycleMonths: number): 'week' | number {
  switch (cadence) {
    case 'weekly':
      return 'week';
    case 'quarterly':
      return 3;
    case 'yearly':
      return 12;
    case 'custom':
      // A restored subscription may be custom although it was quarterly or yearly.
      return cycleMonths || 1;
    default:
      // Fails to compile if a new cadence has no case. An unknown cadence in a stored record counts as monthly.
      cadence satisfies 'monthly';
      return 1;
  }
}
