import { assertValid } from '@/src/ledger/documentChecks';
import { isMoney } from '@/src/ledger/money';
import { isCurrency, parseDay } from '@/src/ledger/recordChecks';
import { msPerDay } from '@/src/ledger/timeZoneDays';

/** The balance at the end of a day, in the smallest unit of the currency. */
export interface DayBalance {
  day: string;
  balance: number;
  currency: string;
}

/** How accurate a forecast was. */
export interface ForecastMetrics {
  currency: string;
  evaluatedDays: 7 | 30;
  /** The average difference between the predicted and the actual balances. */
  mae: number;
  /** The number of days with an unexpected negative balance. */
  missedLowBalanceDays: number;
  /** The number of days for which a negative balance was predicted by mistake. */
  falseLowBalanceDays: number;
  /** The number of days between the predicted and the actual day of the lowest balance. */
  minimumDayError: number;
}

const parseDayStart = (day: unknown) => parseDay(day, 'Invalid evaluation day');

/** Calculates how accurate a forecast was. */
export function evaluateForecast(
  predicted: readonly DayBalance[],
  actual: readonly DayBalance[],
): ForecastMetrics {
  const dayCount = predicted.length;
  assertValid(
    (dayCount === 7 || dayCount === 30) && actual.length === dayCount,
    'Incomplete evaluation horizon',
  );
  const { day: firstDay, currency } = predicted[0]!;
  const startTime = parseDayStart(firstDay);
  assertValid(isCurrency(currency), 'Invalid evaluation currency');
  const balancePairs = predicted.map((expected, index) => {
    const actualBalance = actual[index]!;
    assertValid(
      [expected, actualBalance].every(
        (entry) =>
          entry.currency === currency &&
          parseDayStart(entry.day) === startTime + index * msPerDay &&
          isMoney(entry.balance),
      ),
      'Misaligned or invalid evaluation truth',
    );
    return [expected.balance, actualBalance.balance] as const;
  });

  return {
    currency,
    evaluatedDays: dayCount,
    mae:
      balancePairs.reduce((sum, [expected, observed]) => sum + Math.abs(expected - observed), 0) / dayCount,
    missedLowBalanceDays: balancePairs.filter(([expected, observed]) => expected >= 0 && observed < 0).length,
    falseLowBalanceDays: balancePairs.filter(([expected, observed]) => expected < 0 && observed >= 0).length,
    minimumDayError: Math.abs(findLowestDayIndex(predicted) - findLowestDayIndex(actual)),
  };
}

/** Returns the index of the lowest balance. */
function findLowestDayIndex(entries: readonly DayBalance[]): number {
  const balances = entries.map(({ balance }) => balance);
  return balances.indexOf(Math.min(...balances));
}
