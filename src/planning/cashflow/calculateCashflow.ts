import { assertValid, getFields } from '@/src/ledger/documentChecks';
import { isMoney } from '@/src/ledger/money';
import { isCurrency, parseDay } from '@/src/ledger/recordChecks';
import { addDays, msPerDay } from '@/src/ledger/timeZoneDays';
import type { ScheduleOccurrence } from './schedules';

/** The input for calculating future balances. Amounts are in the smallest unit of the currency. */
export interface CashflowScope {
  startDay: string;
  days: 7 | 30;
  currency: string;
  /** The balance at the start of the first day. */
  openingBalance: number;
  occurrences: ScheduleOccurrence[];
}

/** A purchase that the user is considering. */
export interface ScenarioPurchase {
  day: string;
  amount: number;
}

/** The balance at the end of a day. */
interface ScenarioDay {
  day: string;
  balance: number;
}

export interface CashflowScenarioResult {
  kind: 'explicit-schedule-scenario';
  currency: string;
  baseline: ScenarioDay[];
  /** The balance of each day if the user makes the purchase. Null without a purchase. */
  scenario: ScenarioDay[] | null;
  /** The lowest balance without the purchase. */
  minimum: number;
  limitations: string[];
}

const limitations = [
  'Only supplied occurrences are included; missing records are unknown, not zero spending.',
  'No calibrated confidence interval or permission to spend is implied.',
];

const parseDayStart = (day: unknown) => parseDay(day, 'Invalid date-only value', 'Invalid calendar day');

function checkMoneyAmount(value: unknown): number {
  assertValid(isMoney(value), 'Invalid or overflowing money amount');
  return value;
}

/** Calculates the balance for each day, with and without the purchase. */
export function calculateCashflow(scope: CashflowScope, purchase?: ScenarioPurchase): CashflowScenarioResult {
  const { startDay, days, currency, openingBalance, occurrences } = scope;
  const startTime = parseDayStart(startDay);
  assertValid((days === 7 || days === 30) && isCurrency(currency), 'Invalid forecast scope');
  checkMoneyAmount(openingBalance);
  checkOccurrences(occurrences, currency);
  if (purchase) {
    const isPurchaseInPeriod = () =>
      parseDayStart(purchase.day) >= startTime && parseDayStart(purchase.day) < startTime + days * msPerDay;
    assertValid(
      checkMoneyAmount(purchase.amount) > 0 && isPurchaseInPeriod(),
      'Purchase must be inside scenario horizon',
    );
  }

  const calendarDays = Array.from({ length: days }, (_, index) => addDays(startDay, index));
  const balanceChangeByDay = new Map(calendarDays.map((day) => [day, 0]));
  for (const { day, amount, settled } of occurrences) {
    const balanceChange = balanceChangeByDay.get(day);
    if (balanceChange !== undefined && !settled)
      balanceChangeByDay.set(day, checkMoneyAmount(balanceChange + amount));
  }
  const calculateBalances = (addedPurchase?: ScenarioPurchase) => {
    let balance = openingBalance;
    return calendarDays.map((day) => {
      const spent = addedPurchase?.day === day ? addedPurchase.amount : 0;
      balance = checkMoneyAmount(balance + balanceChangeByDay.get(day)! - spent);
      return { day, balance };
    });
  };

  const baseline = calculateBalances();
  return {
    kind: 'explicit-schedule-scenario',
    currency,
    baseline,
    scenario: purchase ? calculateBalances(purchase) : null,
    minimum: Math.min(openingBalance, ...baseline.map(({ balance }) => balance)),
    limitations,
  };
}

function checkOccurrences(occurrences: readonly unknown[], currency: string): void {
  const seenOccurrenceIds = new Set<string>();
  for (const occurrence of occurrences) {
    const { id, settled, day, amount, currency: occurrenceCurrency } = getFields(occurrence);
    assertValid(
      typeof id === 'string' && id && !seenOccurrenceIds.has(id) && typeof settled === 'boolean',
      'Invalid cashflow occurrence',
    );
    seenOccurrenceIds.add(id);
    parseDayStart(day);
    checkMoneyAmount(amount);
    assertValid(occurrenceCurrency === currency, 'Currencies must be scoped separately');
  }
}

/** Parses an amount without dots or commas. Throws if the text is invalid. */
export function parseScenarioMoney(text: string): number {
  assertValid(/^-?\d{1,13}$/.test(text), 'Enter whole minor units without separators');
  const amount = Number(text);
  assertValid(isMoney(amount), 'Amount exceeds scenario limit');
  // Turns -0 into 0, so that no minus sign is shown.
  return amount || 0;
}
