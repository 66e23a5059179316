import { useMemo, useRef } from 'react';
import { useAppTheme } from '@/src/design/appearance';
import type { Subscription } from '@/src/ledger/records';
import { reuseUnchangedData } from '@/src/ledger/reuseUnchanged';
import { msPerDay } from '@/src/ledger/timeZoneDays';
import { nextDueAt } from '@/src/management/subscriptions/nextDueAt';
import { useVndTransactions } from '@/src/planning/budgets/useBudgetUsage';
import { useBills } from '@/src/sync/BillsProvider';
import { useBudgets } from '@/src/sync/BudgetsProvider';
import { useSubscriptions } from '@/src/sync/SubscriptionsProvider';
import { useSpendingSplits } from '@/src/sync/useSpendingSplits';
import { useTransactionHistory } from '@/src/sync/useTransactionHistory';
import { collectReminders, type ReminderItem, type ReminderKeepsake } from './collectReminders';
import { useReminderCalendar } from './useReminderCalendar';
import { useReminderPeriods } from './useReminderPeriods';

/** Returns two copies of the subscription, one for each of its next two due dates. */
function withNextTwoDueDates(subscription: Subscription, now: number): Subscription[] {
  const firstDueAt = nextDueAt(subscription, now);
  const secondDueAt = nextDueAt(subscription, Date.parse(firstDueAt) + msPerDay + 1);
  return [firstDueAt, secondDueAt].map((due) => ({ ...subscription, nextDueAt: due }));
}

/** Returns all reminders of the current user. Budget warnings are missing until all spending is loaded. */
export function useReminders(keepsakes: ReminderKeepsake[]): { reminders: ReminderItem[]; now: number } {
  const { language } = useAppTheme();
  const { month, now } = useReminderCalendar();
  const { bills } = useBills();
  const { subscriptions } = useSubscriptions();
  const { budgets } = useBudgets();
  const transactionHistory = useTransactionHistory();
  const { splits, ...splitsState } = useSpendingSplits(transactionHistory.transactions, month);
  const transactions = useVndTransactions();
  const { periodsReady, periodLimits } = useReminderPeriods(budgets, month);
  const isSpendingKnown =
    periodsReady && [transactionHistory, splitsState].every(({ loading, error }) => !loading && !error);

  const collectedReminders = useMemo(() => {
    const recordsWithDueDates = {
      bills,
      subscriptions: subscriptions.flatMap((subscription) => withNextTwoDueDates(subscription, now)),
      keepsakes,
    };
    const collectRemindersWithBudgets = (budgetsToCheck: typeof budgets) =>
      collectReminders(
        { ...recordsWithDueDates, budgets: budgetsToCheck, transactions, splits, periodLimits },
        language,
        new Date(now),
      );
    try {
      return collectRemindersWithBudgets(isSpendingKnown ? budgets : []);
    } catch {
      // If a record is damaged, the user still gets all reminders except budget warnings.
      return collectRemindersWithBudgets([]);
    }
  }, [
    bills,
    subscriptions,
    keepsakes,
    budgets,
    transactions,
    splits,
    periodLimits,
    isSpendingKnown,
    language,
    now,
  ]);
  // The list object changes only if a reminder has changed.
  const latestReminders = useRef(collectedReminders);
  latestReminders.current = reuseUnchangedData(latestReminders.current, collectedReminders);
  return { reminders: latestReminders.current, now };
}
