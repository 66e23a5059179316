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

/** Creates a store with a clock that the test can set. */
function aStore(stored?: unknown) {
  const files = new Map<string, unknown>([['lan', stored]]);
  const clock = { now: later(1000) };
  let idCount = 0;
  const store = createObservationStore({
    read: async (owner) => files.get(owner),
    write: async (owner, value) => void files.set(owner, structuredClone(value)),
    newId: () => `capture-${++idCount}`,
    now: () => clock.now,
  });
  return { store, files, clock, history: () => files.get('lan') as ForecastHistory };
}

/** Creates a store with one saved forecast, and moves the clock 14 days forward. */
async function aSavedForecast() {
  const saved = aStore();
  const forecast = await saved.store.capture('lan', anInput());
  saved.clock.now = later(days(14));
  const { store } = saved;
  const observe = (day: string, balance: number, revision: number) =>
    store.observe('lan', forecast.id, revision, day, balance);
  return { ...saved, forecast, observe };
}

test('starts a forecast with the confirmed balance', async () => {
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
    // This payment belongs to another month, so it is ignored.
    { ...link, occurrenceId: 'rent:2026-02-05', transactionId: 'february', transactionUpdatedAt },
  ];
  const paid = await store.capture('lan', anInput({ snapshot: aLedgerSnapshot([aLedgerEntry()]), links }));
  expect(new Set(paid.baseline.map(({ balance }) => balance))).toEqual(new Set([6_000_000]));
});

test('starts a forecast on the day when its records were loaded', async () => {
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
])('saves a forecast only if its records are new (%i ms old)', async (ageMs, errorMessage) => {
  const { store, clock } = aStore();
  clock.now = later(ageMs);
  const capture = store.capture('lan', anInput());
  if (errorMessage) await expect(capture).rejects.toThrow(errorMessage);
  else await capture;
});

const weekly = (_: unknown, n: number) => aSchedule({ id: `n${n}`, frequency: 'weekly' });

test.each<[string, Partial<ForecastCaptureInput>, string]>([
  ['a period of 14 days', { days: 14 as 7 }, 'Invalid capture horizon'],
  ['unsent changes', { pendingCount: 1 }, 'Pending changes must sync first'],
  ['a schedule without a wallet', { schedules: [aSchedule({ walletId: undefined })] }, 'Assign a wallet'],
  [
    'too many payments',
    { days: 30, schedules: Array.from({ length: 300 }, weekly) },
    'Capture exceeds scope',
  ],
])('doesn’t create a forecast from invalid data: %s', async (_, fields, message) => {
  const { store, history } = aStore();
  await expect(store.capture('lan', anInput(fields))).rejects.toThrow(message);
  expect(history()).toBeUndefined();
});

test('saves at most 50 forecasts', async () => {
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

test('calculates the accuracy after the user has confirmed all balances', async () => {
  const { clock, forecast, observe } = await aSavedForecast();
  const predicted = forecast.baseline;
  let latest: CapturedForecast = forecast;
  for (const { day, balance } of [...predicted].reverse()) {
    expect(evaluateCapturedForecast(latest, clock.now)).toMatchObject({ status: 'waiting', metrics: null });
    latest = await observe(day, balance + 70, latest.revision);
  }
  latest = await observe(predicted[0]!.day, predicted[0]!.balance, latest.revision);
  expect(latest).toMatchObject({
    revision: 8,
    baseline: predicted,
    observations: predicted.map(({ day }) => ({ day })),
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

test('lets the user confirm a day’s balance only after that day', async () => {
  const { clock, observe, store, forecast, history } = await aSavedForecast();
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

test('lets the user correct balances at most 300 times', async () => {
  const { observe, history, files, store, forecast, clock } = await aSavedForecast();
  const closed = await observe('2026-03-04', 0, 0);
  const [closing] = closed.observations;
  const changes = Array(300).fill({ ...closing, replacedAt: clock.now });
  files.set('lan', { ...history(), cases: [{ ...closed, revision: 301, changes }] });
  await expect(store.observe('lan', forecast.id, 301, '2026-03-05', 1)).rejects.toThrow('Closing changed');
});

test.each<[string, (forecast: CapturedForecast) => object, string]>([
  ['an invalid id', () => ({ id: 'a b' }), 'Invalid capture identity'],
  ['an invalid date', () => ({ capturedAt: '2026-02-30T10:00:00Z' }), 'Invalid observation day'],
  [
    'a time without a time zone',
    () => ({ capturedAt: '2026-03-04T10:00:00' }),
    'Invalid observation timestamp',
  ],
  ['an unknown version', () => ({ engineVersion: 'f1' }), 'Invalid capture provenance'],
  ['missing input', () => ({ input: undefined }), 'Capture exceeds scope'],
  [
    'a payment from an unknown wallet',
    ({ input }) => ({ input: { ...input, occurrences: [{}] } }),
    'Invalid captured wallet scope',
  ],
  ['a missing correction', () => ({ revision: 2 }), 'Invalid capture observations'],
  [
    'a changed balance',
    ({ baseline: [first, ...rest] }) => ({ baseline: [{ ...first, balance: 1 }, ...rest] }),
    'Captured prediction changed',
  ],
  [
    'an additional day',
    ({ baseline }) => ({ baseline: [...baseline, baseline[0]] }),
    'Captured prediction changed',
  ],
  [
    'a confirmation before the end of the day',
    ({ observations: [closing] }) => ({ observations: [{ ...closing, observedAt: later(2000) }] }),
    'Invalid confirmed closing',
  ],
  [
    'a correction of an unconfirmed day',
    ({ observations: [closing] }) => ({
      revision: 2,
      changes: [{ ...closing, day: '2026-03-05', replacedAt: closing!.observedAt }],
    }),
    'Invalid closing correction',
  ],
])('can delete unreadable forecasts: %s', async (_, fieldsOf, message) => {
  const { observe, history, files, store } = await aSavedForecast();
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

test('saves no forecast while the forecast history is being deleted', async () => {
  const { store, history, files } = aStore();
  const superseded = 'History retired or operation superseded';
  const before = store.capture('lan', anInput());
  const retired = store.retireOwner('lan');
  const after = store.capture('lan', anInput());
  await expect(before).rejects.toThrow(superseded);
  await expect(after).rejects.toThrow(superseded);
  await retired;
  expect(await store.load('lan')).toMatchObject({ cases: [], retired: true });
  // Reads the saved data again, as after a restart of the app.
  await expect(aStore(files.get('lan')).store.clear('lan', 0)).rejects.toThrow(superseded);

  await store.resumeOwner('lan');
  await store.capture('lan', anInput());
  expect(history()).toMatchObject({ revision: 2, cases: [{ id: 'capture-1' }] });
});

test('saves no forecast after the session has ended', async () => {
  const { store, history } = aStore();
  let checkCount = 0;
  const capture = store.capture('lan', anInput(), () => ++checkCount < 2);
  await expect(capture).rejects.toThrow('Forecast history session changed');
  expect(history()).toBeUndefined();
  await expect(store.load('Lan Anh')).rejects.toThrow('Invalid history owner');
});
