import { addDays } from '@/src/ledger/timeZoneDays';
import { type CashflowScenarioResult, calculateCashflow, parseScenarioMoney } from './calculateCashflow';
import { type CashflowSchedule, expandSchedules, scopeSchedules } from './schedules';

/** A balance that the server vouches for, taken into use as the opening one. */
export interface VerifiedOpening {
  balance: number;
  day: string;
  /** What it has paid already. */
  settledIds: string[];
  walletIds: string[];
}

/** What a person asks for, as they typed it. */
export interface ScenarioQuestion {
  opening: string;
  startDay: string;
  currency: string;
  days: 7 | 30;
  purchaseDay: string;
  purchaseAmount: string;
  schedules: readonly CashflowSchedule[];
  /** Then only its own wallets' schedules count. Null for an opening balance that the person assumes. */
  verified: VerifiedOpening | null;
}

/** Refuses what can't be read. */
export function answerScenario(question: ScenarioQuestion): CashflowScenarioResult {
  const { currency, days, schedules, verified } = question;
  const startDay = question.startDay.trim();
  const purchase = { day: question.purchaseDay.trim(), amount: question.purchaseAmount.trim() };
  const scoped = verified
    ? scopeSchedules(schedules, verified.walletIds, currency)
    : schedules.filter((schedule) => schedule.currency === currency);
  return calculateCashflow(
    {
      startDay,
      days,
      currency,
      openingBalance: parseScenarioMoney(question.opening.trim()),
      occurrences: expandSchedules(scoped, startDay, addDays(startDay, days - 1), verified?.settledIds),
    },
    purchase.day || purchase.amount
      ? { day: purchase.day, amount: parseScenarioMoney(purchase.amount) }
      : undefined,
  );
}
