/*
 * Freezes a forecast together with the input it was calculated from, so that it can later be
 * compared with the balances the user confirms. Building one resolves the paid payments,
 * calculates the daily balances and ends in the same parser that checks saved forecasts. That
 * parser recalculates the balances from the stored input and rejects a forecast that no longer
 * matches. Evaluation parses first too, and gives metrics only once every day has a confirmed
 * balance.
 */
import { assertValid, getFields } from '@/src/ledger/documentChecks';
import { isMoney } from '@/src/ledger/money';
import { isId, isRevision, isUuid, parseDay, parseInstant } from '@/src/ledger/recordChecks';
import { addDays, getDayAt, msPerDay } from '@/src/ledger/timeZoneDays';
import { type CashflowScope, calculateCashflow } from './calculateCashflow';
import { type DayBalance, evaluateForecast, type ForecastMetrics } from './evaluateForecast';
import { ledgerOpening } from './ledgerFacts';
import { parseLedgerSnapshot } from './ledgerSnapshot';
import { resolveSettlements } from './resolveSettlements';
import { type CashflowSchedule, expandSchedules, type ScheduleOccurrence, scopeSchedules } from './schedules';
import { parseSettlementDocument, type SettlementLink } from './settlements';

/** The balance at the end of a day, as the user has confirmed it. */
export interface ConfirmedClosing {
  day: string;
  balance: number;
  /**
   * Not before the day has ended in UTC, and not before the forecast was captured.
   */
  observedAt: string;
  source: 'user-confirmed';
}

/** An old balance that the user has corrected. */
export interface ClosingCorrection extends ConfirmedClosing {
  /**
   * Not earlier than the observedAt of the balance it replaces.
   */
  replacedAt: string;
}

/** A saved forecast, with the actual balances that the user has entered. Days are in UTC. */
export interface CapturedForecast {
  id: string;
  /** This number increases each time the user confirms or corrects a balance. */
  revision: number;
  /** Change this version if the calculation rules change. */
  engineVersion: 'f0-schedule-v1';
  /**
   * May be up to 5 seconds before sourceAsOf and up to 60 seconds after it.
   */
  capturedAt: string;
  /** The forecast is based on the server's records from this time. */
  sourceAsOf: string;
  /**
   * Between 1 and 1000 different UUIDs, sorted by the parser.
   */
  accountIds: string[];
  /** How many transactions the opening balance includes. */
  includedCount: number;
  input: CashflowScope;
  /**
   * Can be derived from input, but is stored so that a changed calculation is noticed.
   */
  baseline: DayBalance[];
  /**
   * At most one for each day. The parser puts them in day order.
   */
  observations: ConfirmedClosing[];
  changes: ClosingCorrection[];
}

export interface ForecastCaptureInput {
  /** The user's records from the server, not validated yet. */
  snapshot: unknown;
  accounts: readonly string[];
  currency: string;
  /** The number of changes that haven't been sent to the server. */
  pendingCount: number;
  days: 7 | 30;
  schedules: readonly CashflowSchedule[];
  links: readonly SettlementLink[];
}

export interface CaptureEvaluation {
  status: 'waiting' | 'evaluated';
  recordedDays: number;
  /**
   * Days that have ended by the evaluation time, whether or not the user has confirmed them.
   */
  closedDays: number;
  /** Null until the user has confirmed the balance of every day. */
  metrics: ForecastMetrics | null;
}

const engineVersion = 'f0-schedule-v1';
export const maxCorrections = 300;

export const observationInstant = (instant: unknown): number =>
  parseInstant(instant, 'Invalid observation timestamp', 'Invalid observation day');

export const observationDay = (day: unknown): number => parseDay(day, 'Invalid observation day');

/**
 * The first moment of the next day: 2025-01-30 ends at 2025-01-31T00:00Z.
 */
export const getDayEndTime = (day: unknown): number => observationDay(day) + msPerDay;

/** True if the server's records are at most one minute old. */
const isSnapshotRecent = (capturedAt: number, asOf: number) => {
  // Slightly negative when the capture clock runs behind the server's, which is accepted up to 5
  // seconds.
  const snapshotAgeMs = capturedAt - asOf;
  return snapshotAgeMs >= -5000 && snapshotAgeMs <= 60_000;
};

/** Validates a saved forecast. Throws if it is invalid. */
export function parseFrozenForecast(value: unknown): CapturedForecast {
  assertValid(typeof value === 'object' && value !== null, 'Invalid captured forecast');
  // The cast checks nothing. Each field is validated below before it is returned.
  const storedForecast = value as CapturedForecast;
  const { id, revision, capturedAt, sourceAsOf, accountIds, includedCount, observations, changes } =
    storedForecast;
  assertValid(isId(id), 'Invalid capture identity');
  const capturedTime = observationInstant(capturedAt);
  assertValid(
    isSnapshotRecent(capturedTime, observationInstant(sourceAsOf)) &&
      storedForecast.engineVersion === engineVersion &&
      isRevision(revision) &&
      isRevision(includedCount) &&
      includedCount <= 100_000 &&
      isWalletIdList(accountIds),
    'Invalid capture provenance',
  );
  const input = parseScope(storedForecast.input, accountIds);
  // Also validates the input: calculateCashflow throws on a bad day, period, currency, amount or
  // duplicate payment id, none of which parseScope checks.
  const baseline = predictBalances(input);
  // Each confirmation or correction adds one entry and one revision, so 3 confirmed days and 1
  // correction need revision 4.
  assertValid(
    input.startDay === getDayAt(sourceAsOf, 'UTC') &&
      Array.isArray(observations) &&
      observations.length <= input.days &&
      Array.isArray(changes) &&
      changes.length <= maxCorrections &&
      revision === observations.length + changes.length,
    'Invalid capture observations',
  );
  // A saved forecast must give the same balances when recalculated. A change to the calculation
  // rules that alters them makes older forecasts fail here.
  assertValid(areSameBalances(storedForecast.baseline, baseline), 'Captured prediction changed');

  const confirmedBalanceByDay = new Map<string, ConfirmedClosing>();
  for (const observation of observations) {
    const confirmedBalance = parseConfirmedBalance(observation, baseline, capturedTime);
    assertValid(!confirmedBalanceByDay.has(confirmedBalance.day), 'Duplicate closing');
    confirmedBalanceByDay.set(confirmedBalance.day, confirmedBalance);
  }
  const balanceCorrections = changes.map((change) => {
    const confirmedBalance = parseConfirmedBalance(change, baseline, capturedTime);
    const { replacedAt } = change;
    // A correction keeps the old balance, so the day must also have a current one in observations.
    assertValid(
      observationInstant(replacedAt) >= observationInstant(confirmedBalance.observedAt) &&
        confirmedBalanceByDay.has(confirmedBalance.day),
      'Invalid closing correction',
    );
    return { ...confirmedBalance, replacedAt };
  });
  // Built field by field, so unknown properties are dropped. Going through baseline sorts the
  // observations by day, and a day without one adds nothing.
  return {
    id,
    revision,
    engineVersion,
    capturedAt,
    sourceAsOf,
    accountIds: [...accountIds].sort(),
    includedCount,
    input,
    baseline,
    observations: baseline.flatMap(({ day }) => confirmedBalanceByDay.get(day) ?? []),
    changes: balanceCorrections,
  };
}

const isWalletIdList = (ids: unknown): ids is string[] =>
  Array.isArray(ids) &&
  ids.length >= 1 &&
  ids.length <= 1000 &&
  new Set(ids).size === ids.length &&
  ids.every(isUuid);

/**
 * Checks the number of payments and their wallets, and copies the known fields. The casts leave
 * the other values unchecked until predictBalances runs.
 */
function parseScope(value: unknown, accountIds: readonly string[]): CashflowScope {
  const { startDay, days, currency, openingBalance, occurrences } = getFields(value);
  assertValid(Array.isArray(occurrences) && occurrences.length <= 1000, 'Capture exceeds scope');
  const walletIds = new Set<unknown>(accountIds);
  const checkedOccurrences = occurrences.map((occurrence) => {
    const { id, day, amount, currency, settled, walletId } = getFields(occurrence);
    assertValid(walletIds.has(walletId), 'Invalid captured wallet scope');
    return { id, day, amount, currency, settled, walletId } as ScheduleOccurrence;
  });
  return { startDay, days, currency, openingBalance, occurrences: checkedOccurrences } as CashflowScope;
}

/**
 * Adds the currency to each day, as DayBalance needs it and the cashflow result holds it only
 * once.
 */
const predictBalances = (scope: CashflowScope): DayBalance[] =>
  calculateCashflow(scope).baseline.map((entry) => ({ ...entry, currency: scope.currency }));

/**
 * Comparing the lengths first ensures that each index exists and that no extra stored days slip
 * through.
 */
const areSameBalances = (stored: unknown, baseline: DayBalance[]) =>
  Array.isArray(stored) &&
  stored.length === baseline.length &&
  baseline.every(({ day, balance, currency }, index) => {
    const storedBalance = getFields(stored[index]);
    return (
      storedBalance.day === day && storedBalance.balance === balance && storedBalance.currency === currency
    );
  });

/** Validates a balance that the user has confirmed. */
function parseConfirmedBalance(
  value: unknown,
  baseline: DayBalance[],
  capturedTime: number,
): ConfirmedClosing {
  const { day, observedAt, balance, source } = getFields(value);
  const dayEndTime = getDayEndTime(day);
  const observedTime = observationInstant(observedAt);
  assertValid(isMoney(balance), 'Invalid closing balance');
  // The day must belong to the forecast and be over. For 2025-01-30, a balance observed at 23:00Z
  // that day is rejected, and one at 00:00Z the next day is accepted if the capture isn't later.
  assertValid(
    source === 'user-confirmed' &&
      baseline.some((entry) => entry.day === day) &&
      observedTime >= dayEndTime &&
      observedTime >= capturedTime,
    'Invalid confirmed closing',
  );
  return { day, balance, observedAt, source } as ConfirmedClosing;
}

/** Creates a forecast from the schedules and a verified balance. */
export function buildCapturedForecast(
  id: string,
  capture: ForecastCaptureInput,
  capturedAt: string,
): CapturedForecast {
  const { accounts, currency, pendingCount, days, schedules } = capture;
  assertValid(isId(id), 'Invalid capture identity');
  const snapshot = parseLedgerSnapshot(capture.snapshot);
  const { asOf } = snapshot;
  const snapshotTime = observationInstant(asOf);
  assertValid(
    isSnapshotRecent(observationInstant(capturedAt), snapshotTime),
    'Reload a fresh ledger snapshot',
  );
  const { balance, includedTransactionIds } = ledgerOpening(snapshot, accounts, currency, pendingCount);
  const startDay = getDayAt(asOf, 'UTC');
  // Checked before the period is used to expand the schedules.
  assertValid(days === 7 || days === 30, 'Invalid capture horizon');

  const includedSchedules = scopeSchedules(schedules, accounts, currency);
  const lastDay = addDays(startDay, days - 1);
  // The schedules are expanded twice. This first pass gives the payments that links can refer to,
  // and the second passes in the ids found to be settled.
  const occurrences = expandSchedules(includedSchedules, startDay, lastDay);
  const dueOccurrenceIds = new Set(occurrences.map((occurrence) => occurrence.id));
  // The parser accepts only a whole document, so the links are wrapped in one. Revision 0 just
  // completes its shape, and only the links are used.
  const { links } = parseSettlementDocument({ schemaVersion: 1, revision: 0, links: capture.links });
  const settledOccurrenceIds = resolveSettlements(
    snapshot,
    accounts,
    currency,
    occurrences,
    links.filter(({ occurrenceId }) => dueOccurrenceIds.has(occurrenceId)),
  );
  const input: CashflowScope = {
    startDay,
    days,
    currency,
    openingBalance: balance,
    occurrences: expandSchedules(includedSchedules, startDay, lastDay, settledOccurrenceIds),
  };
  // Goes through the parser so that a new forecast meets the same rules as a saved one. Revision 0
  // fits the two empty lists.
  return parseFrozenForecast({
    id,
    revision: 0,
    engineVersion,
    capturedAt,
    sourceAsOf: asOf,
    accountIds: accounts,
    includedCount: includedTransactionIds.length,
    input,
    baseline: predictBalances(input),
    observations: [],
    changes: [],
  });
}

/** Calculates how accurate a saved forecast was. */
export function evaluateCapturedForecast(forecast: CapturedForecast, at: string): CaptureEvaluation {
  const { capturedAt, input, baseline, observations, changes } = parseFrozenForecast(forecast);
  const evaluationTime = observationInstant(at);
  const savedTimestamps = [
    capturedAt,
    ...observations.map(({ observedAt }) => observedAt),
    ...changes.map(({ replacedAt }) => replacedAt),
  ];
  // A time later than the evaluation would let the result rest on balances not yet known at that
  // moment.
  assertValid(
    savedTimestamps.every((instant) => observationInstant(instant) <= evaluationTime),
    'Captured evidence is from the future',
  );
  const recordedDays = observations.length;
  // For a forecast from 2025-01-30 evaluated at 2025-02-01T12:00Z, 30 and 31 January have ended,
  // so this is 2.
  const closedDays = baseline.filter(({ day }) => getDayEndTime(day) <= evaluationTime).length;
  // The parser allows one balance for each forecast day, so reaching input.days means that no day
  // is missing.
  if (recordedDays < input.days) return { status: 'waiting', recordedDays, closedDays, metrics: null };
  // Confirmed balances store no currency of their own and take that of the forecast.
  const actualBalances = observations.map(({ day, balance }) => ({ day, balance, currency: input.currency }));
  return {
    status: 'evaluated',
    recordedDays,
    closedDays,
    metrics: evaluateForecast(baseline, actualBalances),
  };
}
