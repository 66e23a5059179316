import type { Subscription } from '@/src/ledger/records';
import { cycleLength } from './cycleLength';
import { nextDueAt } from './nextDueAt';

/** Those that run and those that rest. */
export function partitionSubscriptions(records: Subscription[]): {
  active: Subscription[];
  paused: Subscription[];
} {
  const kept = records.filter(({ deletedAt }) => !deletedAt);
  return { active: kept.filter(({ active }) => active), paused: kept.filter(({ active }) => !active) };
}

export interface SubscriptionFigures extends ReturnType<typeof partitionSubscriptions> {
  monthlyTotal: number;
  /** The first two running costs and all others together, by what they take of a month. */
  shares: number[];
  /** The running cost that falls due first. */
  next: Subscription | undefined;
}

/** What the recurring costs come to, each with the date that is next for it now. */
export function subscriptionFigures(records: Subscription[], now: number): SubscriptionFigures {
  const { active, paused } = partitionSubscriptions(
    records.map((cost) => ({ ...cost, nextDueAt: nextDueAt(cost, now) })),
  );
  const [first, second, ...others] = active.map(monthlyAmount);
  const shares = [first, second, others.length > 0 ? sum(others) : undefined]
    .filter((share) => share !== undefined)
    .map((share) => Math.max(1, share));
  return {
    active,
    paused,
    monthlyTotal: sum(active.map(monthlyAmount)),
    shares,
    next: active
      .filter((cost) => cost.nextDueAt)
      .reduce<Subscription | undefined>(
        (soonest, cost) => (soonest && soonest.nextDueAt <= cost.nextDueAt ? soonest : cost),
        undefined,
      ),
  };
}

const sum = (amounts: number[]): number => amounts.reduce((total, amount) => total + amount, 0);

/** What a cost takes of a month. */
function monthlyAmount({ amount, cadence, cycleMonths }: Subscription): number {
  const cycle = cycleLength(cadence, cycleMonths);
  return cycle === 'week' ? amount * 4 : Math.round(amount / cycle);
}
