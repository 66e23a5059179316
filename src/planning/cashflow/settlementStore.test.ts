import { randomUUID } from 'node:crypto';
import { ApiError, TandryApiClient } from '@/src/session/apiClient';
import { createSeededRandom, pickRandomItem } from '@/testing/random';
import { type FakeServer, startFakeServer } from '@/testing/server/startFakeServer';
import { createSettlementCloudAccess } from './cashflowSettlements';
import { createSettlementStore, type SettlementCopies, SettlementMutationRejected } from './settlementStore';
import { parseSettlementDocument, type SettlementDocument, type SettlementLink } from './settlements';

let server: FakeServer;
beforeAll(async () => {
  server = await startFakeServer();
});
afterEach(() => server.clearFaults());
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

/** Creates a test user who can have several phones. */
function aUser() {
  const account = server.addAccount();
  const { fetchCloud, send } = createSettlementCloudAccess(
    new TandryApiClient(server.address),
    server.signIn(account),
  );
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

test('syncs payments to another phone', async () => {
  const { phone, cloud } = aUser();
  const [first, second] = [phone(), phone()];
  await expect(first.publish(null)).rejects.toThrow('Review required');
  await first.save(aLink());
  await first.publish(await first.review());
  expect(await cloud()).toEqual({ schemaVersion: 1, revision: 1, links: [aLink()] });

  const ownLinks = await second.save(aLink('pay'));
  expect(await second.adopt(await second.review())).toEqual({ ...ownLinks, revision: 2, links: [aLink()] });
  expect(await second.status()).toEqual({ pending: false, recovery: ownLinks });
});

test('blocks changes until the cloud confirms the last request', async () => {
  const { phone, cloud } = aUser();
  const files = new Map();
  const { save, review, publish, sent } = phone(files);
  await save(aLink());
  const copies = await review();
  server.injectFault({ on: putLinks, fault: 'lose-reply' });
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

test('doesn’t overwrite newer payments in the cloud', async () => {
  const { phone, cloud } = aUser();
  const [first, second] = [phone(), phone()];
  await first.save(aLink());
  await second.save(aLink('pay'));
  const reviewed = await second.review();
  await first.publish(await first.review());
  await expect(second.publish(reviewed)).rejects.toThrow('Cloud copy changed');
  await expect(second.adopt(reviewed)).rejects.toThrow('Cloud copy changed');
  expect(second.sent).toEqual([]);

  server.injectFault({ on: putLinks, fault: 409 });
  await expect(second.publish(await second.review())).rejects.toThrow(SettlementMutationRejected);
  await expect(second.publish(null)).rejects.toThrow('Review required');
  expect((await cloud()).links).toEqual([aLink()]);
  expect((await second.load()).links).toEqual([aLink('pay')]);
});

test('keeps payments that the user adds during a sync', async () => {
  const { phone } = aUser();
  const { save, review, publish, status, load, sent } = phone();
  await save(aLink());
  const copies = await review();
  let checkCount = 0;
  await expect(publish(copies, () => ++checkCount < 3)).rejects.toThrow('Settlement session changed');
  expect([sent, await status()]).toEqual([[], { pending: true }]);

  server.injectFault({ on: putLinks, fault: { delay: 50 } });
  const sending = publish(null);
  await save(aLink('pay'));
  await sending;
  expect((await load()).links).toEqual([aLink('pay')]);
});

test.each([
  ['a newer revision', { revision: 8, appliedRevision: 5, links: [] }, true],
  ['other links', { revision: 5, appliedRevision: 5, links: [] }, false],
  ['an unexpected revision', { revision: 6, appliedRevision: 6, links: [aLink()] }, false],
  ['an older revision', { revision: 4, appliedRevision: 5, links: [aLink()] }, false],
])('checks whether the cloud has saved the payments: %s', async (_, reply, isConfirmed) => {
  const links = [aLink()];
  const cloudAttempt = { key: 'key-of-links', expectedRevision: 4, links };
  let state: unknown = { schemaVersion: 1, revision: 1, links, owner: 'lan', cloudAttempt };
  const store = createSettlementStore({
    read: async () => state,
    write: async (_, next) => {
      state = next;
    },
  });
  const fetchReply = async () => ({ schemaVersion: 1, ...reply });
  const publish = store.publish('lan', null, fetchReply, fetchReply, randomUUID);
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
])('rejects stored payments with the invalid fields %j', async (fields, message) => {
  const stored = { schemaVersion: 1, revision: 1, links: [aLink()], owner: 'lan', ...fields };
  const write = jest.fn();
  const store = createSettlementStore({ read: async () => stored, write });
  await expect(store.load('lan')).rejects.toThrow(message);
  await expect(store.save('lan', 1, [])).rejects.toThrow(message);
  expect(write).not.toHaveBeenCalled();
});

test.each<[string, object[], string]>([
  ['too many entries', Array.from({ length: 1001 }, (_, n) => aLink(`${n}`)), 'Invalid settlement storage'],
  ['a duplicate payment', [aLink(), aLink('rent', { transactionId: 'other' })], 'Invalid settlement link'],
  [
    'a duplicate transaction',
    [aLink(), aLink('pay', { transactionId: 'payment of rent' })],
    'Invalid settlement link',
  ],
  ['the amount 0', [aLink('rent', { amount: 0 })], 'Invalid settlement link'],
  ['an invalid date', [aLink('rent', { day: '2026-02-30' })], 'Invalid settlement link'],
  ['an empty id', [aLink('rent', { occurrenceId: '' })], 'Invalid settlement link'],
])('rejects invalid stored payments: %s', (_, links, message) => {
  expect(() => parseSettlementDocument({ schemaVersion: 1, revision: 0, links })).toThrow(message);
});

test.each([1, 2, 3, 4])('saves each change only once, even over a bad connection (test %i)', async (seed) => {
  const random = createSeededRandom(seed);
  const { phone, cloud } = aUser();
  const files = [new Map(), new Map()];
  let confirmed = 0;
  const syncOnce = async (file: Map<string, unknown>) => {
    const { status, review, publish, adopt } = phone(file);
    const { pending } = await status();
    const copies = pending ? null : await review();
    if (copies && random() < 0.3) await adopt(copies);
    else {
      await publish(copies);
      confirmed += 1;
    }
  };
  const ignoreNetworkErrors = (error: unknown) => {
    const isExpected = error instanceof ApiError || error instanceof SettlementMutationRejected;
    if (!isExpected) throw error;
  };

  server.injectFault({
    on: putLinks,
    fault: ['lose-reply', 'lose-reply', 'disconnect', 500],
    chance: 0.5,
    seed,
  });
  for (let step = 0; step < 60; step += 1) {
    const file = pickRandomItem(random, files);
    const { status, save } = phone(file);
    if (random() < 0.4 && !(await status()).pending) await save(aLink(`step${step}`));
    else await syncOnce(file).catch(ignoreNetworkErrors);
  }
  server.clearFaults();
  for (const file of files)
    if ((await phone(file).status()).pending) await syncOnce(file).catch(ignoreNetworkErrors);
  expect((await cloud()).revision).toBe(confirmed);
});
