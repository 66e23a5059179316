import type { Subscription } from '@/src/ledger/records';
import { getCycleLength } from './cycleLength';
import { nextDueAt } from './nextDueAt';

/** Separates active subscriptions from paused subscriptions. */
export function partitionSubscriptions(subscriptions: Subscription[]): {
  active: Subscription[];
  paused: Subscription[];
} {
  const existingSubscriptions = subscriptions.filter(({ deletedAt }) => !deletedAt);
  return {
    active: existingSubscriptions.filter(({ active }) => active),
    paused: existingSubscriptions.filter(({ active }) => !active),
  };
}

export interface SubscriptionSummary extends ReturnType<typeof partitionSubscriptions> {
  monthlyTotal: number;
  /** The monthly costs of the first two subscriptions, and the total of all others. */
  monthlyCosts: number[];
  /** The active subscription that is due first. */
  nextDueSubscription: Subscription | undefined;
}

/** Returns the subscriptions with their next due dates and total costs. */
export function summarizeSubscriptions(subscriptions: Subscription[], now: number): SubscriptionSummary {
  const { active, paused } = partitionSubscriptions(
    subscriptions.map((subscription) => ({ ...subscription, nextDueAt: nextDueAt(subscription, now) })),
  );
  const [firstAmount, secondAmount, ...otherAmounts] = active.map(getMonthlyAmount);
  const monthlyCosts = [
    firstAmount,
    secondAmount,
    otherAmounts.length > 0 ? sumAmounts(otherAmounts) : undefined,
  ]
    .filter((share) => share !== undefined)
    .map((share) => Math.max(1, share));
  return {
    active,
    paused,
    monthlyTotal: sumAmounts(active.map(getMonthlyAmount)),
    monthlyCosts,
    nextDueSubscription: active
      .filter((subscription) => subscription.nextDueAt)
      .reduce<Subscription | undefined>(
        (soonest, subscription) =>
          soonest && soonest.nextDueAt <= subscription.nextDueAt ? soonest : subscription,
        undefined,
      ),
  };
}

const sumAmounts = (amounts: number[]): number => amounts.reduce((total, amount) => total + amount, 0);

/** Returns what the subscription costs per month. */
function getMonthlyAmount({ amount, cadence, cycleMonths }: Subscription): number {
  const cycleLength = getCycleLength(cadence, cycleMonths);
  return cycleLength === 'week' ? amount * 4 : Math.round(amount / cycleLength);
}
