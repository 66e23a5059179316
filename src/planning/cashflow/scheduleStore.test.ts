import { randomUUID } from 'node:crypto';
import { ApiError, TandryApiClient } from '@/src/session/apiClient';
import { aSchedule } from '@/testing/cashflowRecords';
import { createSeededRandom, pickRandomInteger, pickRandomItem } from '@/testing/random';
import { type FakeServer, startFakeServer } from '@/testing/server/startFakeServer';
import { createScheduleCloudAccess } from './cashflowSchedules';
import { createScheduleSyncStore } from './scheduleStore';
import type { ScheduleChoices, ScheduleReview, ScheduleSyncState } from './scheduleSync';
import { type CashflowSchedule, type ScheduleDocument, sameSchedules } from './schedules';

let server: FakeServer;
beforeAll(async () => {
  server = await startFakeServer();
});
afterEach(() => server.clearFaults());
afterAll(() => server.stop());

const copiesDiffer = 'Local and cloud schedules differ; existing local data was preserved';

/** Creates a test user who can have several phones. */
function aUser() {
  const account = server.addAccount();
  const session = server.signIn(account);
  const api = new TandryApiClient(server.address);
  const { fetchCloud, sendOperation } = createScheduleCloudAccess(api, session);
  return {
    cloud: async () => (await fetchCloud()) as ScheduleDocument,

    phone() {
      const files = new Map<string, unknown>();
      const open = () =>
        createScheduleSyncStore(
          {
            read: async (owner) => files.get(owner),
            write: async (owner, state) => void files.set(owner, structuredClone(state)),
          },
          randomUUID,
        );
      const owner = account.id;
      const phone = {
        store: open(),
        restart: () => {
          phone.store = open();
        },
        state: () => files.get(owner) as ScheduleSyncState,
        schedules: async () => (await phone.store.load(owner)).schedules,
        save: async (schedule: CashflowSchedule) =>
          phone.store.save(owner, (await phone.store.load(owner)).revision, schedule),
        remove: async (id: string) => phone.store.remove(owner, (await phone.store.load(owner)).revision, id),
        sync: () => phone.store.sync(owner, fetchCloud, sendOperation),
        review: () => phone.store.reviewConflict(owner, fetchCloud),
        resolve: (review: ScheduleReview, choices: ScheduleChoices) =>
          phone.store.resolveConflict(owner, review, choices, fetchCloud),
        /** Resolves a sync conflict with the choices that `choose` returns. */
        compare: async (choose: (id: string) => ScheduleChoices[string]) => {
          const review = await phone.review();
          const ids = [...review.local.schedules, ...review.remote.schedules].map(({ id }) => id);
          const choices = Object.fromEntries(ids.map((id) => [id, choose(id)]));
          return phone.resolve(review, choices);
        },
      };
      return phone;
    },
  };
}

test('syncs payment schedules between two phones', async () => {
  const { phone, cloud } = aUser();
  const [first, second] = [phone(), phone()];
  await first.save(aSchedule());
  await first.save(aSchedule({ id: 'pay', amount: 9 }));
  await first.sync();
  expect(await cloud()).toMatchObject({ revision: 2, schedules: [{ id: 'rent' }, { id: 'pay' }] });
  expect(await second.sync()).toEqual(await cloud());
  expect(second.state().cloud).toEqual({ baseRevision: 2, pending: [] });

  await second.remove('rent');
  await second.sync();
  await first.sync();
  expect(await first.schedules()).toEqual([aSchedule({ id: 'pay', amount: 9 })]);
});

test('doesn’t overwrite schedules that differ on two phones', async () => {
  const { phone, cloud } = aUser();
  const [first, second] = [phone(), phone()];
  const [a, b, newerB, c] = [
    aSchedule({ id: 'a' }),
    aSchedule({ id: 'b' }),
    aSchedule({ id: 'b', amount: 7 }),
    aSchedule({ id: 'c' }),
  ];
  for (const schedule of [newerB, c]) await first.save(schedule);
  await first.sync();
  for (const schedule of [a, b]) await second.save(schedule);
  await expect(second.sync()).rejects.toThrow(copiesDiffer);
  expect(second.state()).toMatchObject({ revision: 2, schedules: [a, b] });
  expect(second.state().cloud).toBeUndefined();

  const choices = { a: 'local', b: 'cloud', c: 'omit' } as const;
  await second.compare((id) => choices[id as keyof typeof choices]);
  expect(second.state()).toMatchObject({
    revision: 3,
    schedules: [a, newerB],
    recovery: { revision: 2, schedules: [a, b] },
    cloud: {
      baseRevision: 2,
      pending: [
        { action: 'remove', schedule: { id: 'c' }, expectedRevision: 2 },
        { action: 'save', schedule: a, expectedRevision: 3 },
      ],
    },
  });
  await second.sync();
  await first.sync();
  expect(sameSchedules(await first.schedules(), [a, newerB])).toBe(true);
  expect((await cloud()).revision).toBe(4);
});

test('reports a sync conflict until the user resolves it', async () => {
  const { phone } = aUser();
  const [first, second] = [phone(), phone()];
  await first.save(aSchedule());
  await first.sync();
  await second.sync();
  await second.save(aSchedule({ amount: -5 }));
  await first.save(aSchedule({ amount: -6 }));
  await first.sync();
  for (let times = 0; times < 2; times += 1) {
    await expect(second.sync()).rejects.toMatchObject({ status: 409 });
  }
  expect(await second.schedules()).toEqual([aSchedule({ amount: -5 })]);
  await second.compare(() => 'local');
  await second.sync();
  await first.sync();
  expect(await first.schedules()).toEqual([aSchedule({ amount: -5 })]);
});

test('applies a change only once if it is sent twice', async () => {
  const { phone, cloud } = aUser();
  const { save, sync, restart, state } = phone();
  await sync();
  await save(aSchedule());
  const [operation] = state().cloud!.pending;
  server.injectFault({ on: 'PUT /v1/cashflow-schedules/*', fault: 'lose-reply' });
  await expect(sync()).rejects.toMatchObject({ status: 0 });
  await save(aSchedule({ id: 'pay' }));
  restart();
  expect(state().cloud!.pending[0]).toEqual(operation);
  await sync();
  expect(await cloud()).toMatchObject({ revision: 2, schedules: [{ id: 'rent' }, { id: 'pay' }] });
});

test('also sends changes that the user makes during a sync', async () => {
  const { phone, cloud } = aUser();
  const { save, sync, review } = phone();
  await save(aSchedule());
  server.injectFault({ on: 'PUT /v1/cashflow-schedules/*', fault: { delay: 50 } });
  const [one, other] = [sync(), sync()];
  await expect(review()).rejects.toThrow('Schedule synchronization in progress');
  await save(aSchedule({ id: 'pay' }));
  expect(await one).toBe(await other);
  expect((await cloud()).schedules).toHaveLength(2);
});

test('can’t resolve a sync conflict with outdated schedules', async () => {
  const { phone } = aUser();
  const [first, second] = [phone(), phone()];
  await first.save(aSchedule());
  await first.sync();
  await second.save(aSchedule({ amount: 7 }));

  const review = await second.review();
  const choose = () => second.resolve(review, { rent: 'local' });
  await second.save(aSchedule({ amount: 8 }));
  await expect(choose()).rejects.toThrow('Local schedules changed; review again');
  await first.save(aSchedule({ amount: 9 }));
  await first.sync();
  await expect(choose()).rejects.toThrow('Cloud schedules changed; review again');
  expect(await second.schedules()).toEqual([aSchedule({ amount: 8 })]);
});

test('saves no schedules after the session has ended', async () => {
  const files = new Map<string, unknown>();
  const store = createScheduleSyncStore(
    { read: async (owner) => files.get(owner), write: async (owner, state) => void files.set(owner, state) },
    randomUUID,
  );
  let isCurrent = true;
  const fetchCloud = async () => ({ schemaVersion: 1, revision: 5, schedules: [aSchedule()] });
  const oldSync = store.sync('lan', fetchCloud, fetchCloud, () => isCurrent);
  const expectRejection = expect(oldSync).rejects.toThrow('Schedule session changed');
  isCurrent = false;
  const newSync = store.sync('lan', fetchCloud, fetchCloud);
  await expectRejection;
  expect(files.size).toBe(0);
  // The second sync works although the first one was canceled.
  expect((await newSync).schedules).toEqual([aSchedule()]);
  await expect(store.load('Lan Anh')).rejects.toThrow('Invalid schedule owner');
});

test.each([1, 2, 3, 4])('syncs schedules correctly over a bad connection (test %i)', async (seed) => {
  const random = createSeededRandom(seed);
  const { phone, cloud } = aUser();
  // Each phone edits only its own schedules.
  const editors = ['a', 'b'].map((name) => ({
    name,
    ownSchedules: new Map<string, CashflowSchedule>(),
    phone: phone(),
  }));
  type Editor = (typeof editors)[number];

  /** Tries again if a sync has changed the schedules. */
  const retryOnConflict = (change: () => Promise<unknown>): Promise<unknown> =>
    change().catch((error) => {
      if (error.message !== 'Schedule changed; reload before editing') throw error;
      return retryOnConflict(change);
    });
  const edit = async ({ name, ownSchedules, phone }: Editor) => {
    const id = `${name}${pickRandomInteger(random, 1, 5)}`;
    if (random() < 0.2 && ownSchedules.delete(id)) return retryOnConflict(() => phone.remove(id));
    const schedule = aSchedule({ id, amount: pickRandomInteger(random, 1, 1000) });
    ownSchedules.set(id, schedule);
    return retryOnConflict(() => phone.save(schedule));
  };
  const resolveDifferences = async ({ name, ownSchedules, phone }: Editor, error: Error) => {
    if (error instanceof ApiError && error.status !== 409) return;
    if (!(error instanceof ApiError) && error.message !== copiesDiffer) throw error;
    const cloudIds = new Set((await cloud()).schedules.map(({ id }) => id));
    await phone.compare((id) => {
      if (id.startsWith(name)) return ownSchedules.has(id) ? 'local' : 'omit';
      return cloudIds.has(id) ? 'cloud' : 'omit';
    });
  };
  const sync = async (editor: Editor) => {
    const failure = editor.phone.sync().then(
      () => null,
      (error) => error,
    );
    while (random() < 0.4) {
      await new Promise((resolve) => setTimeout(resolve, pickRandomInteger(random, 0, 4)));
      await edit(editor);
    }
    const error = await failure;
    if (error) await resolveDifferences(editor, error);
  };

  const trouble = ['lose-reply', 'lose-reply', 'disconnect', 500] as const;
  server.injectFault({ on: '* /v1/cashflow-schedules/*', fault: [...trouble], chance: 0.3, seed });
  for (let step = 0; step < 80; step += 1) {
    const editor = pickRandomItem(random, editors);
    const chance = random();
    if (chance < 0.4) await edit(editor);
    else if (chance < 0.5) editor.phone.restart();
    else await sync(editor);
  }

  server.clearFaults();
  for (const editor of [...editors, ...editors]) {
    await editor.phone.sync().catch(async (error) => {
      await resolveDifferences(editor, error);
      await editor.phone.sync();
    });
  }
  const expected = editors.flatMap(({ ownSchedules }) => [...ownSchedules.values()]);
  const copies = [(await cloud()).schedules];
  for (const { phone } of editors) copies.push(await phone.schedules());
  for (const copy of copies) expect(sameSchedules(copy, expected)).toBe(true);
});
