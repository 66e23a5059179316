import { assertValid, getFields } from '@/src/ledger/documentChecks';
import { isMoney } from '@/src/ledger/money';
import { isCurrency, isId, isRevision, isUuid, parseDay } from '@/src/ledger/recordChecks';
import { compareTexts } from '@/src/ledger/recordLists';
import { msPerDay } from '@/src/ledger/timeZoneDays';

/** An expected income or expense, once or repeated. Days are in UTC. */
export interface CashflowSchedule {
  id: string;
  startDay: string;
  /** The last possible day for a payment. */
  endDay?: string;
  frequency: 'once' | 'weekly' | 'monthly';
  /** The amount in the smallest unit of the currency. It is negative for an expense. */
  amount: number;
  currency: string;
  active: boolean;
  walletId?: string;
}

export interface ScheduleDocument {
  schemaVersion: 1;
  /** This number increases each time a schedule changes. */
  revision: number;
  schedules: CashflowSchedule[];
}

/** One payment of a schedule, on a certain day. */
export interface ScheduleOccurrence {
  id: string;
  day: string;
  amount: number;
  currency: string;
  /** True if the payment is linked to a transaction. */
  settled: boolean;
  walletId?: string;
}

const maxSchedules = 1000;
const maxPeriodMs = 366 * msPerDay;

const parseDayStart = (day: unknown) => parseDay(day, 'Invalid schedule day', 'Invalid calendar day');

/** Adds months to a date. One month after January 31 is the last day of February. */
function addMonths(start: number, months: number): number {
  const date = new Date(start);
  const day = date.getUTCDate();
  date.setUTCMonth(date.getUTCMonth() + months + 1, 0);
  return date.setUTCDate(Math.min(day, date.getUTCDate()));
}

const countMonthsSinceYearZero = (time: number) => {
  const date = new Date(time);
  return date.getUTCFullYear() * 12 + date.getUTCMonth();
};

/** Calculates the payment days for each frequency. */
const rulesByFrequency = {
  once: {
    at: (start: number, index: number) => (index === 0 ? start : Number.POSITIVE_INFINITY),
    firstIndexSince: () => 0,
  },
  weekly: {
    at: (start: number, index: number) => start + index * 7 * msPerDay,
    firstIndexSince: (start: number, time: number) => Math.ceil((time - start) / (7 * msPerDay)),
  },
  monthly: {
    at: addMonths,
    firstIndexSince: (start: number, time: number) =>
      countMonthsSinceYearZero(time) - countMonthsSinceYearZero(start),
  },
};

/** Validates a schedule and removes unknown fields. */
function checkSchedule(value: unknown, seenIds: Set<string>): CashflowSchedule {
  const { id, startDay, endDay, frequency, amount, currency, active, walletId } = getFields(value);
  assertValid(walletId === undefined || isUuid(walletId), 'Invalid schedule wallet');
  assertValid(
    isId(id) &&
      !seenIds.has(id) &&
      typeof frequency === 'string' &&
      Object.hasOwn(rulesByFrequency, frequency) &&
      isMoney(amount) &&
      amount !== 0 &&
      isCurrency(currency) &&
      typeof active === 'boolean',
    'Invalid schedule',
  );
  seenIds.add(id);
  const start = parseDayStart(startDay);
  if (endDay) assertValid(parseDayStart(endDay) >= start, 'Schedule ends before it starts');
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
  // An invalid start day has its own error message.
  parseDayStart(getFields(value).startDay);
  return checkSchedule(value, new Set());
}

export function parseScheduleDocument(value: unknown): ScheduleDocument {
  if (value == null) return { schemaVersion: 1, revision: 0, schedules: [] };
  const { schemaVersion, revision, schedules } = getFields(value);
  assertValid(
    schemaVersion === 1 &&
      isRevision(revision) &&
      Array.isArray(schedules) &&
      schedules.length <= maxSchedules,
    'Invalid schedule storage',
  );
  const seenIds = new Set<unknown>();
  const checkedSchedules = schedules.map((entry) => {
    assertValid(entry && !seenIds.has(entry.id), 'Invalid schedule identity');
    seenIds.add(entry.id);
    return parseSchedule(entry);
  });
  return { schemaVersion, revision, schedules: checkedSchedules };
}

/** Returns all payments that are due from the first to the last day, sorted by day. */
export function expandSchedules(
  schedules: readonly CashflowSchedule[],
  firstDay: string,
  lastDay: string,
  settledIds: readonly string[] = [],
): ScheduleOccurrence[] {
  const firstTime = parseDayStart(firstDay);
  const lastTime = parseDayStart(lastDay);
  assertValid(
    lastTime >= firstTime && lastTime - firstTime <= maxPeriodMs && schedules.length <= maxSchedules,
    'Schedule scope is too large',
  );
  const seenIds = new Set<string>();
  const settled = new Set(settledIds);
  return schedules
    .flatMap((entry) => {
      const schedule = checkSchedule(entry, seenIds);
      const { amount, currency, walletId } = schedule;
      return getOccurrenceDays(schedule, firstTime, lastTime).map((day) => {
        const id = `${schedule.id}:${day}`;
        return { id, day, amount, currency, settled: settled.has(id), ...(walletId ? { walletId } : null) };
      });
    })
    .sort((a, b) => compareTexts(a.day, b.day) || compareTexts(a.id, b.id));
}

function getOccurrenceDays(
  { active, startDay, endDay, frequency }: CashflowSchedule,
  first: number,
  last: number,
) {
  const days: string[] = [];
  if (!active) return days;
  const start = parseDayStart(startDay);
  const end = Math.min(last, endDay ? parseDayStart(endDay) : last);
  const { at, firstIndexSince } = rulesByFrequency[frequency];
  for (let index = Math.max(0, firstIndexSince(start, first)); at(start, index) <= end; index += 1) {
    if (at(start, index) >= first) days.push(new Date(at(start, index)).toISOString().slice(0, 10));
  }
  return days;
}

/** Returns the active schedules of the selected wallets. */
export function scopeSchedules(
  schedules: readonly CashflowSchedule[],
  walletIds: readonly string[],
  currency: string,
): CashflowSchedule[] {
  const selectedWalletIds = new Set(walletIds);
  assertValid(
    selectedWalletIds.size > 0 && selectedWalletIds.size === walletIds.length && isCurrency(currency),
    'Invalid schedule wallet scope',
  );
  const activeSchedules = schedules.filter((schedule) => schedule.active && schedule.currency === currency);
  assertValid(
    activeSchedules.every(({ walletId }) => walletId),
    'Assign a wallet to all active schedules first',
  );
  return activeSchedules.filter(({ walletId }) => walletId && selectedWalletIds.has(walletId));
}

interface Wallet {
  id: string;
  currencyCode: string;
  archived: boolean;
  deletedAt: string | null;
}

/** Returns the schedule's wallet, or undefined if it is not available. */
export const findActiveWallet = <FullWallet extends Wallet>(
  { walletId, currency }: CashflowSchedule,
  wallets: readonly FullWallet[],
): FullWallet | undefined =>
  wallets.find(
    ({ id, currencyCode, archived, deletedAt }) =>
      id === walletId && currencyCode === currency && !archived && !deletedAt,
  );

/** Removes archived and deleted wallets from schedules. */
export function removeUnavailableWallets(
  schedules: readonly CashflowSchedule[],
  wallets: readonly Wallet[],
): CashflowSchedule[] {
  return schedules.map((schedule) => {
    const { walletId, ...rest } = schedule;
    return !walletId || findActiveWallet(schedule, wallets) ? schedule : rest;
  });
}

/** True if both lists contain the same schedules, in any order. */
export const sameSchedules = (one: readonly CashflowSchedule[], other: readonly CashflowSchedule[]) =>
  serializeSchedules(one) === serializeSchedules(other);

const serializeSchedules = (schedules: readonly CashflowSchedule[]) =>
  schedules
    .map(({ id, startDay, endDay, frequency, amount, currency, active, walletId }) =>
      JSON.stringify([id, startDay, endDay || null, frequency, amount, currency, active, walletId]),
    )
    .sort()
    .join();
