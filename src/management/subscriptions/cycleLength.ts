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
      // After a restore, quarterly and yearly subscriptions may be stored as custom ones.
      return cycleMonths || 1;
    default:
      // The compiler reports an error here if this `switch` lacks a value of `SubscriptionCadence`.
      cadence satisfies 'monthly';
      return 1;
  }
}
