import type { SubscriptionCadence } from '@/src/ledger/records';

/** Returns the time between two payments: 'week' or a number of months. */
export function getCycleLength(cadence: SubscriptionCadence, cycleMonths: number): 'week' | number {
  switch (cadence) {
    case 'weekly':
      return 'week';
    case 'quarterly':
      return 3;
    case 'yearly':
      return 12;
    case 'custom':
      // Restored subscriptions may contain only the number of months.
      return cycleMonths || 1;
    default:
      // The compiler reports an error here if a `case` is missing.
      cadence satisfies 'monthly';
      return 1;
  }
}
