import { assertValid, fieldsOf } from '@/src/ledger/documentChecks';
import { isMoney } from '@/src/ledger/money';
import { dayTime, instantTime, isId, isRevision, isUuid } from '@/src/ledger/recordChecks';
import { addDays, dayAt, dayMs } from '@/src/ledger/timeZoneDays';
import { type CashflowScope, calculateCashflow } from './calculateCashflow';
import { type DayBalance, evaluateForecast, type ForecastMetrics } from './evaluateForecast';
import { ledgerOpening } from './ledgerFacts';
import { parseLedgerSnapshot } from './ledgerSnapshot';
import { resolveSettlements } from './resolveSettlements';
import { type CashflowSchedule, expandSchedules, type ScheduleOccurrence, scopeSchedules } from './schedules';
import { parseSettlementDocument, type SettlementLink } from './settlements';

/** The balance at the end of a day, as the person found it in all wallets of the forecast. */
export interface ConfirmedClosing {
  day: string;
  balance: number;
  observedAt: string;
  source: 'user-confirmed';
}

/** What a day's closing was before somebody corrected it. */
export interface ClosingCorrection extends ConfirmedClosing {
  replacedAt: string;
}

/** A forecast as it was on one day, with what came of it. Days are days of UTC. */
export interface CapturedForecast {
  id: string;
  /** Rises with each confirmation and correction. */
  revision: number;
  /** Another way of reckoning gets another name, and leaves these forecasts as they are. */
  engineVersion: 'f0-schedule-v1';
  capturedAt: string;
  /** When the server read the ledger that the forecast starts from. */
  sourceAsOf: string;
  accountIds: string[];
  /** How many transactions the opening balance contains. */
  includedCount: number;
  input: CashflowScope;
  baseline: DayBalance[];
  observations: ConfirmedClosing[];
  changes: ClosingCorrection[];
}

export interface ForecastCaptureInput {
  /** The server's reply, unchecked. */
  snapshot: unknown;
  accounts: readonly string[];
  currency: string;
  /** Changes on the device that the server has not got. */
  pendingCount: number;
  days: 7 | 30;
  schedules: readonly CashflowSchedule[];
  links: readonly SettlementLink[];
}

export interface CaptureEvaluation {
  status: 'waiting' | 'evaluated';
  recordedDays: number;
  closedDays: number;
  /** Only once every day is confirmed. */
  metrics: ForecastMetrics | null;
}

const engineVersion = 'f0-schedule-v1';
export const mostCorrections = 300;

export const observationInstant = (instant: unknown): number =>
  instantTime(instant, 'Invalid observation timestamp', 'Invalid observation day');

export const observationDay = (day: unknown): number => dayTime(day, 'Invalid observation day');

export const endOfDay = (day: unknown): number => observationDay(day) + dayMs;

/** The ledger was read a moment ago. The phone's clock may be a little behind the server's. */
const isFresh = (capturedAt: number, asOf: number) => {
  const age = capturedAt - asOf;
  return age >= -5000 && age <= 60_000;
};

/** Reads a kept forecast, and refuses it if the same input would give other balances now. */
export function parseFrozenForecast(value: unknown): CapturedForecast {
  assertValid(typeof value === 'object' && value !== null, 'Invalid captured forecast');
  const record = value as CapturedForecast;
  const { id, revision, capturedAt, sourceAsOf, accountIds, includedCount, observations, changes } = record;
  assertValid(isId(id), 'Invalid capture identity');
  const captured = observationInstant(capturedAt);
  assertValid(
    isFresh(captured, observationInstant(sourceAsOf)) &&
      record.engineVersion === engineVersion &&
      isRevision(revision) &&
      isRevision(includedCount) &&
      includedCount <= 100_000 &&
      isWalletList(accountIds),
    'Invalid capture provenance',
  );
  const input = readScope(record.input, accountIds);
  const baseline = baselineOf(input);
  assertValid(
    input.startDay === dayAt(sourceAsOf, 'UTC') &&
      Array.isArray(observations) &&
      observations.length <= input.days &&
      Array.isArray(changes) &&
      changes.length <= mostCorrections &&
      revision === observations.length + changes.length,
    'Invalid capture observations',
  );
  assertValid(isSameBaseline(record.baseline, baseline), 'Captured prediction changed');

  const closings = new Map<string, ConfirmedClosing>();
  for (const observation of observations) {
    const closing = readClosing(observation, baseline, captured);
    assertValid(!closings.has(closing.day), 'Duplicate closing');
    closings.set(closing.day, closing);
  }
  const corrections = changes.map((change) => {
    const closing = readClosing(change, baseline, captured);
    const { replacedAt } = change;
    assertValid(
      observationInstant(replacedAt) >= observationInstant(closing.observedAt) && closings.has(closing.day),
      'Invalid closing correction',
    );
    return { ...closing, replacedAt };
  });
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
    observations: baseline.flatMap(({ day }) => closings.get(day) ?? []),
    changes: corrections,
  };
}

const isWalletList = (ids: unknown): ids is string[] =>
  Array.isArray(ids) &&
  ids.length >= 1 &&
  ids.length <= 1000 &&
  new Set(ids).size === ids.length &&
  ids.every(isUuid);

function readScope(value: unknown, accountIds: readonly string[]): CashflowScope {
  const { startDay, days, currency, openingBalance, occurrences } = fieldsOf(value);
  assertValid(Array.isArray(occurrences) && occurrences.length <= 1000, 'Capture exceeds scope');
  const wallets = new Set<unknown>(accountIds);
  const captured = occurrences.map((occurrence) => {
    const { id, day, amount, currency, settled, walletId } = fieldsOf(occurrence);
    assertValid(wallets.has(walletId), 'Invalid captured wallet scope');
    return { id, day, amount, currency, settled, walletId } as ScheduleOccurrence;
  });
  return { startDay, days, currency, openingBalance, occurrences: captured } as CashflowScope;
}

const baselineOf = (scope: CashflowScope): DayBalance[] =>
  calculateCashflow(scope).baseline.map((entry) => ({ ...entry, currency: scope.currency }));

const isSameBaseline = (stored: unknown, baseline: DayBalance[]) =>
  Array.isArray(stored) &&
  stored.length === baseline.length &&
  baseline.every(({ day, balance, currency }, index) => {
    const entry = fieldsOf(stored[index]);
    return entry.day === day && entry.balance === balance && entry.currency === currency;
  });

/** A closing counts for a day of the forecast that is over, and was confirmed after the forecast was made. */
function readClosing(value: unknown, baseline: DayBalance[], captured: number): ConfirmedClosing {
  const { day, observedAt, balance, source } = fieldsOf(value);
  const end = endOfDay(day);
  const observed = observationInstant(observedAt);
  assertValid(isMoney(balance), 'Invalid closing balance');
  assertValid(
    source === 'user-confirmed' &&
      baseline.some((entry) => entry.day === day) &&
      observed >= end &&
      observed >= captured,
    'Invalid confirmed closing',
  );
  return { day, balance, observedAt, source } as ConfirmedClosing;
}

/** Freezes what the schedules promise from a balance that the server vouches for. */
export function buildCapturedForecast(
  id: string,
  capture: ForecastCaptureInput,
  capturedAt: string,
): CapturedForecast {
  const { accounts, currency, pendingCount, days, schedules } = capture;
  assertValid(isId(id), 'Invalid capture identity');
  const snapshot = parseLedgerSnapshot(capture.snapshot);
  const { asOf } = snapshot;
  const source = observationInstant(asOf);
  assertValid(isFresh(observationInstant(capturedAt), source), 'Reload a fresh ledger snapshot');
  const { balance, includedTransactionIds } = ledgerOpening(snapshot, accounts, currency, pendingCount);
  const startDay = dayAt(asOf, 'UTC');
  assertValid(days === 7 || days === 30, 'Invalid capture horizon');

  const scoped = scopeSchedules(schedules, accounts, currency);
  const lastDay = addDays(startDay, days - 1);
  const occurrences = expandSchedules(scoped, startDay, lastDay);
  const due = new Set(occurrences.map((occurrence) => occurrence.id));
  const { links } = parseSettlementDocument({ schemaVersion: 1, revision: 0, links: capture.links });
  const settledIds = resolveSettlements(
    snapshot,
    accounts,
    currency,
    occurrences,
    links.filter(({ occurrenceId }) => due.has(occurrenceId)),
  );
  const input: CashflowScope = {
    startDay,
    days,
    currency,
    openingBalance: balance,
    occurrences: expandSchedules(scoped, startDay, lastDay, settledIds),
  };
  return parseFrozenForecast({
    id,
    revision: 0,
    engineVersion,
    capturedAt,
    sourceAsOf: asOf,
    accountIds: accounts,
    includedCount: includedTransactionIds.length,
    input,
    baseline: baselineOf(input),
    observations: [],
    changes: [],
  });
}

/** How much of a forecast has come true by an instant. Days without a confirmation are never guessed. */
export function evaluateCapturedForecast(forecast: CapturedForecast, at: string): CaptureEvaluation {
  const { capturedAt, input, baseline, observations, changes } = parseFrozenForecast(forecast);
  const time = observationInstant(at);
  const evidence = [
    capturedAt,
    ...observations.map(({ observedAt }) => observedAt),
    ...changes.map(({ replacedAt }) => replacedAt),
  ];
  assertValid(
    evidence.every((instant) => observationInstant(instant) <= time),
    'Captured evidence is from the future',
  );
  const recordedDays = observations.length;
  const closedDays = baseline.filter(({ day }) => endOfDay(day) <= time).length;
  if (recordedDays < input.days) return { status: 'waiting', recordedDays, closedDays, metrics: null };
  const came = observations.map(({ day, balance }) => ({ day, balance, currency: input.currency }));
  return { status: 'evaluated', recordedDays, closedDays, metrics: evaluateForecast(baseline, came) };
}
