import { addDays } from '@/src/ledger/timeZoneDays';
import { type CashflowScenarioResult, calculateCashflow, parseScenarioMoney } from './calculateCashflow';
import { type CashflowSchedule, expandSchedules, scopeSchedules } from './schedules';

/** An opening balance that was calculated from verified records. */
export interface VerifiedBalance {
  amount: number;
  day: string;
  /** The ids of the planned payments that the balance already includes. */
  settledOccurrenceIds: string[];
  walletIds: string[];
}

/** The values of the form, not validated yet. */
export interface ScenarioInput {
  openingBalance: string;
  startDay: string;
  currency: string;
  days: 7 | 30;
  purchaseDay: string;
  purchaseAmount: string;
  schedules: readonly CashflowSchedule[];
  /** Null if the user has typed the opening balance. */
  verifiedBalance: VerifiedBalance | null;
}

/** Calculates the balances from the values of the form. Throws if a value is invalid. */
export function calculateScenario(input: ScenarioInput): CashflowScenarioResult {
  const { currency, days, schedules, verifiedBalance } = input;
  const startDay = input.startDay.trim();
  const purchase = { day: input.purchaseDay.trim(), amount: input.purchaseAmount.trim() };
  const includedSchedules = verifiedBalance
    ? scopeSchedules(schedules, verifiedBalance.walletIds, currency)
    : schedules.filter((schedule) => schedule.currency === currency);
  return calculateCashflow(
    {
      startDay,
      days,
      currency,
      openingBalance: parseScenarioMoney(input.openingBalance.trim()),
      occurrences: expandSchedules(
        includedSchedules,
        startDay,
        addDays(startDay, days - 1),
        verifiedBalance?.settledOccurrenceIds,
      ),
    },
    purchase.day || purchase.amount
      ? { day: purchase.day, amount: parseScenarioMoney(purchase.amount) }
      : undefined,
  );
}
