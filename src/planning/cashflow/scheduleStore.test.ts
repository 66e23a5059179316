import { randomUUID } from 'node:crypto';
import { ApiError, TandryApiClient } from '@/src/session/apiClient';
import { aSchedule } from '@/testing/cashflowRecords';
import { between, pick, seededRandom } from '@/testing/random';
import { type FakeServer, startFakeServer } from '@/testing/server/startFakeServer';
import { scheduleCloud } from './cashflowSchedules';
import { createScheduleSyncStore } from './scheduleStore';
import type { ScheduleChoices, ScheduleReview, ScheduleSyncState } from './scheduleSync';
import { type CashflowSchedule, type ScheduleDocument, sameSchedules } from './schedules';

let server: FakeServer;
beforeAll(async () => {
  server = await startFakeServer();
});
afterEach(() => server.behave());
afterAll(() => server.stop());

const differ = 'Local and cloud schedules differ; existing local data was preserved';

/** Somebody's account, which several phones share. */
function somebody() {
  const account = server.addAccount();
  const session = server.signIn(account);
  const api = new TandryApiClient(server.address);
  const { fetchCloud, push } = scheduleCloud(api, session);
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
        sync: () => phone.store.sync(owner, fetchCloud, push),
        review: () => phone.store.reviewConflict(owner, fetchCloud),
        resolve: (review: ScheduleReview, choices: ScheduleChoices) =>
          phone.store.resolveConflict(owner, review, choices, fetchCloud),
        /** Looks at both copies and keeps of each schedule the one that `choose` says. */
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

test('a new phone takes what the cloud has, and the first one gives what it holds', async () => {
  const { phone, cloud } = somebody();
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

test('two phones with schedules of their own keep both until the person has chosen', async () => {
  const { phone, cloud } = somebody();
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
  await expect(second.sync()).rejects.toThrow(differ);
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

test('edits on two linked phones wait for the person too, and no sync gets past them', async () => {
  const { phone } = somebody();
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

test('after a lost answer the same change goes again, and counts once', async () => {
  const { phone, cloud } = somebody();
  const { save, sync, restart, state } = phone();
  await sync();
  await save(aSchedule());
  const [operation] = state().cloud!.pending;
  server.misbehave({ on: 'PUT /v1/cashflow-schedules/*', trouble: 'lose-answer' });
  await expect(sync()).rejects.toMatchObject({ status: 0 });
  await save(aSchedule({ id: 'pay' }));
  restart();
  expect(state().cloud!.pending[0]).toEqual(operation);
  await sync();
  expect(await cloud()).toMatchObject({ revision: 2, schedules: [{ id: 'rent' }, { id: 'pay' }] });
});

test('an edit made while the network works goes along, and who asks meanwhile shares the outcome', async () => {
  const { phone, cloud } = somebody();
  const { save, sync, review } = phone();
  await save(aSchedule());
  server.misbehave({ on: 'PUT /v1/cashflow-schedules/*', trouble: { late: 50 } });
  const [one, other] = [sync(), sync()];
  await expect(review()).rejects.toThrow('Schedule synchronization in progress');
  await save(aSchedule({ id: 'pay' }));
  expect(await one).toBe(await other);
  expect((await cloud()).schedules).toHaveLength(2);
});

test('a choice counts only for the copies that the person saw', async () => {
  const { phone } = somebody();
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

test('nothing is written for a person who has left', async () => {
  const files = new Map<string, unknown>();
  const store = createScheduleSyncStore(
    { read: async (owner) => files.get(owner), write: async (owner, state) => void files.set(owner, state) },
    randomUUID,
  );
  let isHere = true;
  const fetchCloud = async () => ({ schemaVersion: 1, revision: 5, schedules: [aSchedule()] });
  const left = store.sync('lan', fetchCloud, fetchCloud, () => isHere);
  const leave = expect(left).rejects.toThrow('Schedule session changed');
  isHere = false;
  const next = store.sync('lan', fetchCloud, fetchCloud);
  await leave;
  expect(files.size).toBe(0);
  // Whoever comes back at once gets a sync of their own.
  expect((await next).schedules).toEqual([aSchedule()]);
  await expect(store.load('Lan Anh')).rejects.toThrow('Invalid schedule owner');
});

test.each([1, 2, 3, 4])('two phones on the road lose nothing and double nothing (%i)', async (seed) => {
  const random = seededRandom(seed);
  const { phone, cloud } = somebody();
  // Each phone only edits schedules of its own, so that nobody can doubt what must be there in the end.
  const people = ['a', 'b'].map((name) => ({
    name,
    own: new Map<string, CashflowSchedule>(),
    phone: phone(),
  }));
  type Person = (typeof people)[number];

  /** A sync may come in between: then the person looks again. */
  const insist = (change: () => Promise<unknown>): Promise<unknown> =>
    change().catch((error) => {
      if (error.message !== 'Schedule changed; reload before editing') throw error;
      return insist(change);
    });
  const edit = async ({ name, own, phone }: Person) => {
    const id = `${name}${between(random, 1, 5)}`;
    if (random() < 0.2 && own.delete(id)) return insist(() => phone.remove(id));
    const schedule = aSchedule({ id, amount: between(random, 1, 1000) });
    own.set(id, schedule);
    return insist(() => phone.save(schedule));
  };
  const settle = async ({ name, own, phone }: Person, error: Error) => {
    if (error instanceof ApiError && error.status !== 409) return;
    if (!(error instanceof ApiError) && error.message !== differ) throw error;
    const there = new Set((await cloud()).schedules.map(({ id }) => id));
    await phone.compare((id) => {
      if (id.startsWith(name)) return own.has(id) ? 'local' : 'omit';
      return there.has(id) ? 'cloud' : 'omit';
    });
  };
  const sync = async (person: Person) => {
    const failure = person.phone.sync().then(
      () => null,
      (error) => error,
    );
    while (random() < 0.4) {
      await new Promise((resolve) => setTimeout(resolve, between(random, 0, 4)));
      await edit(person);
    }
    const error = await failure;
    if (error) await settle(person, error);
  };

  const trouble = ['lose-answer', 'lose-answer', 'refuse', 500] as const;
  server.misbehave({ on: '* /v1/cashflow-schedules/*', trouble: [...trouble], chance: 0.3, seed });
  for (let step = 0; step < 80; step += 1) {
    const person = pick(random, people);
    const chance = random();
    if (chance < 0.4) await edit(person);
    else if (chance < 0.5) person.phone.restart();
    else await sync(person);
  }

  server.behave();
  for (const person of [...people, ...people]) {
    await person.phone.sync().catch(async (error) => {
      await settle(person, error);
      await person.phone.sync();
    });
  }
  const expected = people.flatMap(({ own }) => [...own.values()]);
  const copies = [(await cloud()).schedules];
  for (const { phone } of people) copies.push(await phone.schedules());
  for (const copy of copies) expect(sameSchedules(copy, expected)).toBe(true);
});
