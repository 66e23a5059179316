import { assertValid, fieldsOf } from '@/src/ledger/documentChecks';
import { isMoney } from '@/src/ledger/money';
import { dayTime, isCurrency, isId, isRevision, isUuid } from '@/src/ledger/recordChecks';
import { compareTexts } from '@/src/ledger/recordLists';
import { dayMs } from '@/src/ledger/timeZoneDays';

/** Money that a person expects to come or to go, once or again and again. Days are days of UTC. */
export interface CashflowSchedule {
  id: string;
  startDay: string;
  /** The last day on which money may move. */
  endDay?: string;
  frequency: 'once' | 'weekly' | 'monthly';
  /** In the smallest unit of the currency; below 0 when it goes. */
  amount: number;
  currency: string;
  active: boolean;
  walletId?: string;
}

export interface ScheduleDocument {
  schemaVersion: 1;
  /** Rises with each edit. */
  revision: number;
  schedules: CashflowSchedule[];
}

/** One day on which a schedule moves money. */
export interface ScheduleOccurrence {
  id: string;
  day: string;
  amount: number;
  currency: string;
  /** A known transaction paid it. */
  settled: boolean;
  walletId?: string;
}

const mostSchedules = 1000;
const longestWindow = 366 * dayMs;

const timeOf = (day: unknown) => dayTime(day, 'Invalid schedule day', 'Invalid calendar day');

/** On the same day of the month as `start`, or on the last one of a shorter month. */
function monthsAfter(start: number, months: number): number {
  const date = new Date(start);
  const day = date.getUTCDate();
  date.setUTCMonth(date.getUTCMonth() + months + 1, 0);
  return date.setUTCDate(Math.min(day, date.getUTCDate()));
}

const monthNumber = (time: number) => {
  const date = new Date(time);
  return date.getUTCFullYear() * 12 + date.getUTCMonth();
};

/** When the n-th occurrence is, and the first n that can be on or after a time. All count from the start. */
const rhythms = {
  once: {
    at: (start: number, n: number) => (n === 0 ? start : Number.POSITIVE_INFINITY),
    firstSince: () => 0,
  },
  weekly: {
    at: (start: number, n: number) => start + n * 7 * dayMs,
    firstSince: (start: number, time: number) => Math.ceil((time - start) / (7 * dayMs)),
  },
  monthly: {
    at: monthsAfter,
    firstSince: (start: number, time: number) => monthNumber(time) - monthNumber(start),
  },
};

/** Gives the schedule's own fields and no others. */
function checkSchedule(value: unknown, known: Set<string>): CashflowSchedule {
  const { id, startDay, endDay, frequency, amount, currency, active, walletId } = fieldsOf(value);
  assertValid(walletId === undefined || isUuid(walletId), 'Invalid schedule wallet');
  assertValid(
    isId(id) &&
      !known.has(id) &&
      typeof frequency === 'string' &&
      Object.hasOwn(rhythms, frequency) &&
      isMoney(amount) &&
      amount !== 0 &&
      isCurrency(currency) &&
      typeof active === 'boolean',
    'Invalid schedule',
  );
  known.add(id);
  const start = timeOf(startDay);
  if (endDay) assertValid(timeOf(endDay) >= start, 'Schedule ends before it starts');
  return {
    id,
    startDay,
    ...(endDay ? { endDay } : null),
    frequency,
    amount,
    currency,
    active,
    ...(walletId ? { walletId } : null),
  } as CashflowSchedule;
}

export function parseSchedule(value: unknown): CashflowSchedule {
  // A day that can't be read is told before anything else.
  timeOf(fieldsOf(value).startDay);
  return checkSchedule(value, new Set());
}

export function parseScheduleDocument(value: unknown): ScheduleDocument {
  if (value == null) return { schemaVersion: 1, revision: 0, schedules: [] };
  const { schemaVersion, revision, schedules } = fieldsOf(value);
  assertValid(
    schemaVersion === 1 &&
      isRevision(revision) &&
      Array.isArray(schedules) &&
      schedules.length <= mostSchedules,
    'Invalid schedule storage',
  );
  const known = new Set<unknown>();
  const checked = schedules.map((entry) => {
    assertValid(entry && !known.has(entry.id), 'Invalid schedule identity');
    known.add(entry.id);
    return parseSchedule(entry);
  });
  return { schemaVersion, revision, schedules: checked };
}

/** What the schedules move from the first to the last day, both included, in the order of the days. */
export function expandSchedules(
  schedules: readonly CashflowSchedule[],
  firstDay: string,
  lastDay: string,
  settledIds: readonly string[] = [],
): ScheduleOccurrence[] {
  const first = timeOf(firstDay);
  const last = timeOf(lastDay);
  assertValid(
    last >= first && last - first <= longestWindow && schedules.length <= mostSchedules,
    'Schedule scope is too large',
  );
  const known = new Set<string>();
  const settled = new Set(settledIds);
  return schedules
    .flatMap((entry) => {
      const schedule = checkSchedule(entry, known);
      const { amount, currency, walletId } = schedule;
      return daysOf(schedule, first, last).map((day) => {
        const id = `${schedule.id}:${day}`;
        return { id, day, amount, currency, settled: settled.has(id), ...(walletId ? { walletId } : null) };
      });
    })
    .sort((a, b) => compareTexts(a.day, b.day) || compareTexts(a.id, b.id));
}

function daysOf({ active, startDay, endDay, frequency }: CashflowSchedule, first: number, last: number) {
  const days: string[] = [];
  if (!active) return days;
  const start = timeOf(startDay);
  const end = Math.min(last, endDay ? timeOf(endDay) : last);
  const { at, firstSince } = rhythms[frequency];
  for (let n = Math.max(0, firstSince(start, first)); at(start, n) <= end; n += 1) {
    if (at(start, n) >= first) days.push(new Date(at(start, n)).toISOString().slice(0, 10));
  }
  return days;
}

/** The schedules that move the money of these wallets. Refuses as long as one may do so and names no wallet. */
export function scopeSchedules(
  schedules: readonly CashflowSchedule[],
  walletIds: readonly string[],
  currency: string,
): CashflowSchedule[] {
  const selected = new Set(walletIds);
  assertValid(
    selected.size > 0 && selected.size === walletIds.length && isCurrency(currency),
    'Invalid schedule wallet scope',
  );
  const running = schedules.filter((schedule) => schedule.active && schedule.currency === currency);
  assertValid(
    running.every(({ walletId }) => walletId),
    'Assign a wallet to all active schedules first',
  );
  return running.filter(({ walletId }) => walletId && selected.has(walletId));
}

interface Wallet {
  id: string;
  currencyCode: string;
  archived: boolean;
  deletedAt: string | null;
}

/** The schedule's wallet, unless it can't pay any more: it was archived, or the server gave it another id since. */
export const payingWallet = <Known extends Wallet>(
  { walletId, currency }: CashflowSchedule,
  wallets: readonly Known[],
): Known | undefined =>
  wallets.find(
    ({ id, currencyCode, archived, deletedAt }) =>
      id === walletId && currencyCode === currency && !archived && !deletedAt,
  );

/**
 * Takes a wallet that can't pay off its schedules. They would belong to no selection of wallets, and their money would be
 * missing without a word; so `scopeSchedules` asks for them.
 */
export function withoutLostWallets(
  schedules: readonly CashflowSchedule[],
  wallets: readonly Wallet[],
): CashflowSchedule[] {
  return schedules.map((schedule) => {
    const { walletId, ...rest } = schedule;
    return !walletId || payingWallet(schedule, wallets) ? schedule : rest;
  });
}

/** Whether both lists say the same, in whatever order. */
export const sameSchedules = (one: readonly CashflowSchedule[], other: readonly CashflowSchedule[]) =>
  contentOf(one) === contentOf(other);

const contentOf = (schedules: readonly CashflowSchedule[]) =>
  schedules
    .map(({ id, startDay, endDay, frequency, amount, currency, active, walletId }) =>
      JSON.stringify([id, startDay, endDay || null, frequency, amount, currency, active, walletId]),
    )
    .sort()
    .join();
