import { randomUUID } from 'node:crypto';
import { ApiError, TandryApiClient } from '@/src/session/apiClient';
import { pick, seededRandom } from '@/testing/random';
import { type FakeServer, startFakeServer } from '@/testing/server/startFakeServer';
import { settlementCloud } from './cashflowSettlements';
import { createSettlementStore, type SettlementCopies, SettlementMutationRejected } from './settlementStore';
import { parseSettlementDocument, type SettlementDocument, type SettlementLink } from './settlements';

let server: FakeServer;
beforeAll(async () => {
  server = await startFakeServer();
});
afterEach(() => server.behave());
afterAll(() => server.stop());

const putLinks = 'PUT /v1/cashflow-settlements';

const aLink = (name = 'rent', fields: object = {}): SettlementLink => ({
  occurrenceId: `${name}:2026-03-05`,
  day: '2026-03-05',
  amount: -4_000_000,
  currency: 'VND',
  transactionId: `payment of ${name}`,
  transactionUpdatedAt: '2026-03-03T05:00:00.000Z',
  ...fields,
});

/** Somebody's account, which several phones share. */
function somebody() {
  const account = server.addAccount();
  const { fetchCloud, send } = settlementCloud(new TandryApiClient(server.address), server.signIn(account));
  const owner = account.id;
  return {
    cloud: async () => (await fetchCloud()) as SettlementDocument,

    phone(files = new Map<string, unknown>()) {
      const sent: unknown[][] = [];
      const store = createSettlementStore({
        read: async (owner) => files.get(owner),
        write: async (owner, state) => void files.set(owner, structuredClone(state)),
      });
      return {
        sent,
        load: () => store.load(owner),
        status: () => store.status(owner),
        save: async (...links: SettlementLink[]) =>
          store.save(owner, (await store.load(owner)).revision, links),
        review: () => store.review(owner, fetchCloud),
        publish: (copies: SettlementCopies | null, isCurrent?: () => boolean) =>
          store.publish(
            owner,
            copies,
            fetchCloud,
            (...request) => {
              sent.push(request);
              return send(...request);
            },
            randomUUID,
            isCurrent,
          ),
        adopt: (copies: SettlementCopies) => store.adopt(owner, copies, fetchCloud),
      };
    },
  };
}

test('links go to the cloud and come to another phone, which keeps its own aside', async () => {
  const { phone, cloud } = somebody();
  const [first, second] = [phone(), phone()];
  await expect(first.publish(null)).rejects.toThrow('Review required');
  await first.save(aLink());
  await first.publish(await first.review());
  expect(await cloud()).toEqual({ schemaVersion: 1, revision: 1, links: [aLink()] });

  const own = await second.save(aLink('pay'));
  expect(await second.adopt(await second.review())).toEqual({ ...own, revision: 2, links: [aLink()] });
  expect(await second.status()).toEqual({ pending: false, recovery: own });
});

test('after a lost answer nothing changes until the very same request is confirmed', async () => {
  const { phone, cloud } = somebody();
  const files = new Map();
  const { save, review, publish, sent } = phone(files);
  await save(aLink());
  const copies = await review();
  server.misbehave({ on: putLinks, trouble: 'lose-answer' });
  await expect(publish(copies)).rejects.toMatchObject({ status: 0 });

  const restarted = phone(files);
  expect(await restarted.status()).toEqual({ pending: true });
  await expect(restarted.save()).rejects.toThrow('Settlement changed or has an unconfirmed cloud write');
  await expect(restarted.adopt(copies)).rejects.toThrow('Settlement copy changed; review again');
  await restarted.publish(null);
  expect(restarted.sent).toEqual(sent);
  expect((await cloud()).revision).toBe(1);
  expect(await restarted.status()).toEqual({ pending: false });
});

test('what the cloud refuses is compared anew, and what came in between is never written over', async () => {
  const { phone, cloud } = somebody();
  const [first, second] = [phone(), phone()];
  await first.save(aLink());
  await second.save(aLink('pay'));
  const seen = await second.review();
  await first.publish(await first.review());
  await expect(second.publish(seen)).rejects.toThrow('Cloud copy changed');
  await expect(second.adopt(seen)).rejects.toThrow('Cloud copy changed');
  expect(second.sent).toEqual([]);

  server.misbehave({ on: putLinks, trouble: 409 });
  await expect(second.publish(await second.review())).rejects.toThrow(SettlementMutationRejected);
  await expect(second.publish(null)).rejects.toThrow('Review required');
  expect((await cloud()).links).toEqual([aLink()]);
  expect((await second.load()).links).toEqual([aLink('pay')]);
});

test('a save waits for the exchange before it, and one for somebody who left is not sent', async () => {
  const { phone } = somebody();
  const { save, review, publish, status, load, sent } = phone();
  await save(aLink());
  const copies = await review();
  let asked = 0;
  await expect(publish(copies, () => ++asked < 3)).rejects.toThrow('Settlement session changed');
  expect([sent, await status()]).toEqual([[], { pending: true }]);

  server.misbehave({ on: putLinks, trouble: { late: 50 } });
  const sending = publish(null);
  await save(aLink('pay'));
  await sending;
  expect((await load()).links).toEqual([aLink('pay')]);
});

test.each([
  ['a later copy, which contains them', { revision: 8, appliedRevision: 5, links: [] }, true],
  ['other links', { revision: 5, appliedRevision: 5, links: [] }, false],
  ['another revision', { revision: 6, appliedRevision: 6, links: [aLink()] }, false],
  ['an older copy', { revision: 4, appliedRevision: 5, links: [aLink()] }, false],
])('links that are answered with %s', async (_, reply, isConfirmed) => {
  const links = [aLink()];
  const cloudAttempt = { key: 'key-of-links', expectedRevision: 4, links };
  let state: unknown = { schemaVersion: 1, revision: 1, links, owner: 'lan', cloudAttempt };
  const store = createSettlementStore({
    read: async () => state,
    write: async (_, next) => {
      state = next;
    },
  });
  const answer = async () => ({ schemaVersion: 1, ...reply });
  const publish = store.publish('lan', null, answer, answer, randomUUID);
  if (isConfirmed) await publish;
  else await expect(publish).rejects.toThrow('Invalid settlement acknowledgment');
  expect((await store.status('lan')).pending).toBe(!isConfirmed);
});

test.each<[object, string]>([
  [{ owner: 'minh' }, 'Settlement owner mismatch'],
  [{ recovery: null }, 'Invalid settlement recovery copy'],
  [{ cloudAttempt: { key: 'short', expectedRevision: 0, links: [] } }, 'Invalid settlement operation'],
  [
    { cloudAttempt: { key: 'long-enough', expectedRevision: 0, links: [] } },
    'Settlement operation no longer matches device data',
  ],
])('a stored state with %j is neither read nor written over', async (fields, message) => {
  const stored = { schemaVersion: 1, revision: 1, links: [aLink()], owner: 'lan', ...fields };
  const write = jest.fn();
  const store = createSettlementStore({ read: async () => stored, write });
  await expect(store.load('lan')).rejects.toThrow(message);
  await expect(store.save('lan', 1, [])).rejects.toThrow(message);
  expect(write).not.toHaveBeenCalled();
});

test.each<[string, object[], string]>([
  ['too many', Array.from({ length: 1001 }, (_, n) => aLink(`${n}`)), 'Invalid settlement storage'],
  ['one occurrence twice', [aLink(), aLink('rent', { transactionId: 'other' })], 'Invalid settlement link'],
  [
    'one payment twice',
    [aLink(), aLink('pay', { transactionId: 'payment of rent' })],
    'Invalid settlement link',
  ],
  ['no money', [aLink('rent', { amount: 0 })], 'Invalid settlement link'],
  ['a day that is none', [aLink('rent', { day: '2026-02-30' })], 'Invalid settlement link'],
  ['no name', [aLink('rent', { occurrenceId: '' })], 'Invalid settlement link'],
])('links are refused: %s', (_, links, message) => {
  expect(() => parseSettlementDocument({ schemaVersion: 1, revision: 0, links })).toThrow(message);
});

test.each([1, 2, 3, 4])('each copy that two phones send arrives once, on a bad road (%i)', async (seed) => {
  const random = seededRandom(seed);
  const { phone, cloud } = somebody();
  const files = [new Map(), new Map()];
  let confirmed = 0;
  const exchange = async (file: Map<string, unknown>) => {
    const { status, review, publish, adopt } = phone(file);
    const { pending } = await status();
    const copies = pending ? null : await review();
    if (copies && random() < 0.3) await adopt(copies);
    else {
      await publish(copies);
      confirmed += 1;
    }
  };
  const onTheRoad = (error: unknown) => {
    const isKnown = error instanceof ApiError || error instanceof SettlementMutationRejected;
    if (!isKnown) throw error;
  };

  server.misbehave({
    on: putLinks,
    trouble: ['lose-answer', 'lose-answer', 'refuse', 500],
    chance: 0.5,
    seed,
  });
  for (let step = 0; step < 60; step += 1) {
    const file = pick(random, files);
    const { status, save } = phone(file);
    if (random() < 0.4 && !(await status()).pending) await save(aLink(`step${step}`));
    else await exchange(file).catch(onTheRoad);
  }
  server.behave();
  for (const file of files) if ((await phone(file).status()).pending) await exchange(file).catch(onTheRoad);
  expect((await cloud()).revision).toBe(confirmed);
});
