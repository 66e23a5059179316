import { addDays } from '@/src/ledger/timeZoneDays';
import { aLedgerEntry, aLedgerSnapshot, aSchedule, cashId } from '@/testing/cashflowRecords';
import {
  type CapturedForecast,
  evaluateCapturedForecast,
  type ForecastCaptureInput,
} from './capturedForecast';
import { createObservationStore, type ForecastHistory } from './observationStore';

const asOf = '2026-03-04T10:00:00.000Z';
const later = (ms: number) => new Date(Date.parse(asOf) + ms).toISOString();
const days = (count: number) => count * 24 * 60 * 60 * 1000;

const anInput = (fields: Partial<ForecastCaptureInput> = {}): ForecastCaptureInput => ({
  snapshot: aLedgerSnapshot([aLedgerEntry({ amount: 1_000_000 })]),
  accounts: [cashId],
  currency: 'VND',
  pendingCount: 0,
  days: 7,
  schedules: [aSchedule()],
  links: [],
  ...fields,
});

/** A store whose clock the test sets. */
function aStore(stored?: unknown) {
  const files = new Map<string, unknown>([['lan', stored]]);
  const clock = { now: later(1000) };
  let made = 0;
  const store = createObservationStore({
    read: async (owner) => files.get(owner),
    write: async (owner, value) => void files.set(owner, structuredClone(value)),
    newId: () => `capture-${++made}`,
    now: () => clock.now,
  });
  return { store, files, clock, history: () => files.get('lan') as ForecastHistory };
}

/** With one forecast in it, a fortnight later. */
async function aKeptForecast() {
  const kept = aStore();
  const forecast = await kept.store.capture('lan', anInput());
  kept.clock.now = later(days(14));
  const { store } = kept;
  const observe = (day: string, balance: number, revision: number) =>
    store.observe('lan', forecast.id, revision, day, balance);
  return { ...kept, forecast, observe };
}

test('a forecast starts from the ledger, and leaves out what is paid already', async () => {
  const { store } = aStore();
  const forecast = await store.capture('lan', anInput());
  expect(forecast).toMatchObject({
    id: 'capture-1',
    revision: 0,
    sourceAsOf: asOf,
    includedCount: 1,
    input: { startDay: '2026-03-04', openingBalance: 9_000_000, occurrences: [{ settled: false }] },
  });
  expect(forecast.baseline.map(({ balance }) => balance)).toEqual([9_000_000, ...Array(6).fill(5_000_000)]);

  const { id: transactionId, updatedAt: transactionUpdatedAt } = aLedgerEntry();
  const link = { occurrenceId: 'rent:2026-03-05', day: '2026-03-05', amount: -4_000_000, currency: 'VND' };
  const links = [
    { ...link, transactionId, transactionUpdatedAt },
    // Of another month: nobody asks whether it still holds.
    { ...link, occurrenceId: 'rent:2026-02-05', transactionId: 'february', transactionUpdatedAt },
  ];
  const paid = await store.capture('lan', anInput({ snapshot: aLedgerSnapshot([aLedgerEntry()]), links }));
  expect(new Set(paid.baseline.map(({ balance }) => balance))).toEqual(new Set([6_000_000]));
});

test('its first day is the day of UTC on which the ledger was read', async () => {
  const { store, clock } = aStore();
  clock.now = '2026-03-05T01:30:00.000Z';
  const snapshot = aLedgerSnapshot([], { asOf: '2026-03-04T23:30:00-02:00' });
  expect((await store.capture('lan', anInput({ snapshot }))).input.startDay).toBe('2026-03-05');
});

test.each([
  [-5000, null],
  [60_000, null],
  [-5001, 'Reload a fresh ledger snapshot'],
  [60_001, 'Reload a fresh ledger snapshot'],
])('a ledger read %i ms ago', async (age, refusal) => {
  const { store, clock } = aStore();
  clock.now = later(age);
  const capture = store.capture('lan', anInput());
  if (refusal) await expect(capture).rejects.toThrow(refusal);
  else await capture;
});

const weekly = (_: unknown, n: number) => aSchedule({ id: `n${n}`, frequency: 'weekly' });

test.each<[string, Partial<ForecastCaptureInput>, string]>([
  ['a fortnight', { days: 14 as 7 }, 'Invalid capture horizon'],
  ['a balance with changes on their way', { pendingCount: 1 }, 'Pending changes must sync first'],
  ['a rent without a wallet', { schedules: [aSchedule({ walletId: undefined })] }, 'Assign a wallet'],
  ['1200 payments', { days: 30, schedules: Array.from({ length: 300 }, weekly) }, 'Capture exceeds scope'],
])('no forecast is made of %s', async (_, fields, message) => {
  const { store, history } = aStore();
  await expect(store.capture('lan', anInput(fields))).rejects.toThrow(message);
  expect(history()).toBeUndefined();
});

test('the same forecast is kept once, and the fifty-first not at all', async () => {
  const { store, history } = aStore();
  const [first, again] = await Promise.all([
    store.capture('lan', anInput()),
    store.capture('lan', anInput()),
  ]);
  expect(again).toEqual(first);
  expect(history().revision).toBe(1);
  const another = (n: number) => store.capture('lan', anInput({ schedules: [aSchedule({ amount: n })] }));
  for (let n = 1; n < 50; n += 1) await another(n);
  await expect(another(50)).rejects.toThrow('Forecast history capacity or identity conflict');
});

test('a forecast is judged once every day is confirmed, by the latest word on each', async () => {
  const { clock, forecast, observe } = await aKeptForecast();
  const foreseen = forecast.baseline;
  let latest: CapturedForecast = forecast;
  for (const { day, balance } of [...foreseen].reverse()) {
    expect(evaluateCapturedForecast(latest, clock.now)).toMatchObject({ status: 'waiting', metrics: null });
    latest = await observe(day, balance + 70, latest.revision);
  }
  latest = await observe(foreseen[0]!.day, foreseen[0]!.balance, latest.revision);
  expect(latest).toMatchObject({
    revision: 8,
    baseline: foreseen,
    observations: foreseen.map(({ day }) => ({ day })),
    changes: [{ day: '2026-03-04', balance: 9_000_070, replacedAt: clock.now }],
  });
  expect(evaluateCapturedForecast(latest, clock.now)).toMatchObject({
    status: 'evaluated',
    recordedDays: 7,
    closedDays: 7,
    metrics: { mae: 60 },
  });
  expect(() => evaluateCapturedForecast(latest, later(days(13)))).toThrow(
    'Captured evidence is from the future',
  );
});

test('only days that are over are confirmed, and each from its latest state', async () => {
  const { clock, observe, store, forecast, history } = await aKeptForecast();
  const [first, second] = ['2026-03-04', '2026-03-05'];
  await observe(first!, 5, 0);
  await observe(first!, 5, 0);
  expect(history().revision).toBe(2);
  await expect(observe(first!, 6, 0)).rejects.toThrow('Closing changed; reload before correcting');
  await expect(observe(second!, 0.5, 1)).rejects.toThrow('Invalid observation revision or balance');
  const notClosed = 'Only closed forecast days can be confirmed';
  await expect(observe(addDays(first!, 7), 6, 1)).rejects.toThrow(notClosed);
  await expect(store.remove('lan', forecast.id, 0)).rejects.toThrow('Capture changed');
  await expect(store.clear('lan', 1)).rejects.toThrow('Forecast history changed');

  clock.now = later(days(0.5));
  await expect(observe(first!, 6, 1)).rejects.toThrow('Captured evidence is from the future');
  await store.remove('lan', forecast.id, 1);
  await expect(observe(first!, 6, 1)).rejects.toThrow('Capture not found');

  clock.now = later(0);
  const today = await store.capture('lan', anInput());
  await expect(store.observe('lan', today.id, 0, first!, 5)).rejects.toThrow(notClosed);
});

test('after 300 corrections a forecast stays as it is', async () => {
  const { observe, history, files, store, forecast, clock } = await aKeptForecast();
  const closed = await observe('2026-03-04', 0, 0);
  const [closing] = closed.observations;
  const changes = Array(300).fill({ ...closing, replacedAt: clock.now });
  files.set('lan', { ...history(), cases: [{ ...closed, revision: 301, changes }] });
  await expect(store.observe('lan', forecast.id, 301, '2026-03-05', 1)).rejects.toThrow('Closing changed');
});

test.each<[string, (forecast: CapturedForecast) => object, string]>([
  ['another id', () => ({ id: 'a b' }), 'Invalid capture identity'],
  ['a day that is none', () => ({ capturedAt: '2026-02-30T10:00:00Z' }), 'Invalid observation day'],
  ['a time without a zone', () => ({ capturedAt: '2026-03-04T10:00:00' }), 'Invalid observation timestamp'],
  ['another engine', () => ({ engineVersion: 'f1' }), 'Invalid capture provenance'],
  ['no input', () => ({ input: undefined }), 'Capture exceeds scope'],
  [
    'foreign money',
    ({ input }) => ({ input: { ...input, occurrences: [{}] } }),
    'Invalid captured wallet scope',
  ],
  ['a missing change', () => ({ revision: 2 }), 'Invalid capture observations'],
  [
    'another balance',
    ({ baseline: [first, ...rest] }) => ({ baseline: [{ ...first, balance: 1 }, ...rest] }),
    'Captured prediction changed',
  ],
  ['a day more', ({ baseline }) => ({ baseline: [...baseline, baseline[0]] }), 'Captured prediction changed'],
  [
    'a word from before the end of the day',
    ({ observations: [closing] }) => ({ observations: [{ ...closing, observedAt: later(2000) }] }),
    'Invalid confirmed closing',
  ],
  [
    'a correction of nothing',
    ({ observations: [closing] }) => ({
      revision: 2,
      changes: [{ ...closing, day: '2026-03-05', replacedAt: closing!.observedAt }],
    }),
    'Invalid closing correction',
  ],
])('a kept forecast with %s closes the history, which can still be erased', async (_, fieldsOf, message) => {
  const { observe, history, files, store } = await aKeptForecast();
  const closed = await observe('2026-03-04', 0, 0);
  const broken = { ...history(), cases: [{ ...closed, ...fieldsOf(closed) }] };
  files.set('lan', broken);
  await expect(store.load('lan')).rejects.toThrow(message);
  await expect(store.clear('lan', 2)).rejects.toThrow(message);
  expect(files.get('lan')).toBe(broken);
  await store.retireOwner('lan');
  await store.resumeOwner('lan');
  expect(await store.load('lan')).toEqual({ schemaVersion: 1, owner: 'lan', revision: 1, cases: [] });
});

test('a retired history refuses all work that was asked for before or after, until it is resumed', async () => {
  const { store, history, files } = aStore();
  const superseded = 'History retired or operation superseded';
  const before = store.capture('lan', anInput());
  const retired = store.retireOwner('lan');
  const after = store.capture('lan', anInput());
  await expect(before).rejects.toThrow(superseded);
  await expect(after).rejects.toThrow(superseded);
  await retired;
  expect(await store.load('lan')).toMatchObject({ cases: [], retired: true });
  // Also after a restart.
  await expect(aStore(files.get('lan')).store.clear('lan', 0)).rejects.toThrow(superseded);

  await store.resumeOwner('lan');
  await store.capture('lan', anInput());
  expect(history()).toMatchObject({ revision: 2, cases: [{ id: 'capture-1' }] });
});

test('nothing is kept for a person who has left', async () => {
  const { store, history } = aStore();
  let asked = 0;
  const leave = store.capture('lan', anInput(), () => ++asked < 2);
  await expect(leave).rejects.toThrow('Forecast history session changed');
  expect(history()).toBeUndefined();
  await expect(store.load('Lan Anh')).rejects.toThrow('Invalid history owner');
});
