import { assertValid } from '@/src/ledger/documentChecks';
import { isMoney } from '@/src/ledger/money';
import { dayTime, isCurrency } from '@/src/ledger/recordChecks';
import { dayMs } from '@/src/ledger/timeZoneDays';

/** What is there at the end of a day, in the smallest unit of the currency. */
export interface DayBalance {
  day: string;
  balance: number;
  currency: string;
}

/** How far a forecast was off. */
export interface ForecastMetrics {
  currency: string;
  evaluatedDays: 7 | 30;
  /** The mean absolute error, not rounded. */
  mae: number;
  /** Days below 0 that nobody foresaw. */
  missedLowBalanceDays: number;
  /** Days that were to be below 0 and were not. */
  falseLowBalanceDays: number;
  /** How many days lie between the lowest day foreseen and the lowest one that came. */
  minimumDayError: number;
}

const timeOf = (day: unknown) => dayTime(day, 'Invalid evaluation day');

/** Both lists tell of the same days in a row. */
export function evaluateForecast(
  predicted: readonly DayBalance[],
  actual: readonly DayBalance[],
): ForecastMetrics {
  const days = predicted.length;
  assertValid((days === 7 || days === 30) && actual.length === days, 'Incomplete evaluation horizon');
  const { day: firstDay, currency } = predicted[0]!;
  const start = timeOf(firstDay);
  assertValid(isCurrency(currency), 'Invalid evaluation currency');
  const pairs = predicted.map((foreseen, index) => {
    const came = actual[index]!;
    assertValid(
      [foreseen, came].every(
        (entry) =>
          entry.currency === currency &&
          timeOf(entry.day) === start + index * dayMs &&
          isMoney(entry.balance),
      ),
      'Misaligned or invalid evaluation truth',
    );
    return [foreseen.balance, came.balance] as const;
  });

  return {
    currency,
    evaluatedDays: days,
    mae: pairs.reduce((sum, [foreseen, came]) => sum + Math.abs(foreseen - came), 0) / days,
    missedLowBalanceDays: pairs.filter(([foreseen, came]) => foreseen >= 0 && came < 0).length,
    falseLowBalanceDays: pairs.filter(([foreseen, came]) => foreseen < 0 && came >= 0).length,
    minimumDayError: Math.abs(lowestDay(predicted) - lowestDay(actual)),
  };
}

/** The first one, if several are as low. */
function lowestDay(entries: readonly DayBalance[]): number {
  const balances = entries.map(({ balance }) => balance);
  return balances.indexOf(Math.min(...balances));
}
