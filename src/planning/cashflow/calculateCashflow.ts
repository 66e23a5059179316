import { assertValid, fieldsOf } from '@/src/ledger/documentChecks';
import { isMoney } from '@/src/ledger/money';
import { dayTime, isCurrency } from '@/src/ledger/recordChecks';
import { addDays, dayMs } from '@/src/ledger/timeZoneDays';
import type { ScheduleOccurrence } from './schedules';

/** What a scenario starts from. Amounts are in the smallest unit of the currency. */
export interface CashflowScope {
  startDay: string;
  days: 7 | 30;
  currency: string;
  /** At the start of the first day. */
  openingBalance: number;
  occurrences: ScheduleOccurrence[];
}

/** Something that a person thinks of buying. */
export interface ScenarioPurchase {
  day: string;
  amount: number;
}

/** What is left at the end of a day. */
interface ScenarioDay {
  day: string;
  balance: number;
}

export interface CashflowScenarioResult {
  kind: 'explicit-schedule-scenario';
  currency: string;
  baseline: ScenarioDay[];
  /** With the purchase; null without one. */
  scenario: ScenarioDay[] | null;
  /** The lowest balance without the purchase, the opening one included. */
  minimum: number;
  limitations: string[];
}

const limitations = [
  'Only supplied occurrences are included; missing records are unknown, not zero spending.',
  'No calibrated confidence interval or permission to spend is implied.',
];

const timeOf = (day: unknown) => dayTime(day, 'Invalid date-only value', 'Invalid calendar day');

function money(value: unknown): number {
  assertValid(isMoney(value), 'Invalid or overflowing money amount');
  return value;
}

/** The balance day by day as the occurrences move it, and once more with a purchase. Settled ones move nothing. */
export function calculateCashflow(scope: CashflowScope, purchase?: ScenarioPurchase): CashflowScenarioResult {
  const { startDay, days, currency, openingBalance, occurrences } = scope;
  const start = timeOf(startDay);
  assertValid((days === 7 || days === 30) && isCurrency(currency), 'Invalid forecast scope');
  money(openingBalance);
  checkOccurrences(occurrences, currency);
  if (purchase) {
    const isInside = () => timeOf(purchase.day) >= start && timeOf(purchase.day) < start + days * dayMs;
    assertValid(money(purchase.amount) > 0 && isInside(), 'Purchase must be inside scenario horizon');
  }

  const horizon = Array.from({ length: days }, (_, index) => addDays(startDay, index));
  const moved = new Map(horizon.map((day) => [day, 0]));
  for (const { day, amount, settled } of occurrences) {
    const sum = moved.get(day);
    if (sum !== undefined && !settled) moved.set(day, money(sum + amount));
  }
  const balances = (bought?: ScenarioPurchase) => {
    let balance = openingBalance;
    return horizon.map((day) => {
      const spent = bought?.day === day ? bought.amount : 0;
      balance = money(balance + moved.get(day)! - spent);
      return { day, balance };
    });
  };

  const baseline = balances();
  return {
    kind: 'explicit-schedule-scenario',
    currency,
    baseline,
    scenario: purchase ? balances(purchase) : null,
    minimum: Math.min(openingBalance, ...baseline.map(({ balance }) => balance)),
    limitations,
  };
}

function checkOccurrences(occurrences: readonly unknown[], currency: string): void {
  const known = new Set<string>();
  for (const occurrence of occurrences) {
    const { id, settled, day, amount, currency: own } = fieldsOf(occurrence);
    assertValid(
      typeof id === 'string' && id && !known.has(id) && typeof settled === 'boolean',
      'Invalid cashflow occurrence',
    );
    known.add(id);
    timeOf(day);
    money(amount);
    assertValid(own === currency, 'Currencies must be scoped separately');
  }
}

/** Reads a balance or an amount as a person types it: whole smallest units, perhaps below 0, nothing in between. */
export function parseScenarioMoney(text: string): number {
  assertValid(/^-?\d{1,13}$/.test(text), 'Enter whole minor units without separators');
  const amount = Number(text);
  assertValid(isMoney(amount), 'Amount exceeds scenario limit');
  // "-0" would be shown with its minus.
  return amount || 0;
}
