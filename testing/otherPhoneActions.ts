import assert from 'node:assert/strict';
import { activeWallets } from '@/src/ledger/activeWallets';
import type { Transaction } from '@/src/ledger/records';
import { refundsOf } from '@/src/ledger/refunds';
import { between, pick } from './random';
import { differences, liveCategories, nameOf, partsOf } from './syncExpectations';
import {
  anyOf,
  begin,
  beOnTheRoad,
  done,
  haveGoodConnection,
  type Idea,
  inWork,
  type Life,
  nextName,
  record,
  rest,
  sendUntil,
  someTime,
  startAnew,
  tryAgain,
} from './syncSimulation';
import { spend } from './userActions';
import { waitUntil } from './waitUntil';

/* What the person does on their other phone, while this one is somewhere else. */

/**
 * They look at the lists there before they do something. Nobody is so quick that this phone, if it was just started, has yet
 * to find its feed: of the first moment that would tell nothing.
 */
async function takeOtherPhone({ app, other, feed }: Life) {
  const isTold = () => app.now.sync.realtimeConnection === 'connected';
  if (feed !== 'shut') await waitUntil(isTold, 3000).catch(() => {});
  await other.now.sync.refreshRemote();
  await other.allDrawn();
  return other.now;
}

export const writeElsewhere: Idea = async (life) => {
  const { random, beliefs } = life;
  const { accounts, transactions } = await takeOtherPhone(life);
  // This phone shows a wallet whose answer was lost under an id of its own, until it is sent again.
  const busy = inWork(life);
  const wallet = anyOf(
    life,
    activeWallets(accounts.accounts).filter(({ name }) => !busy.has(name)),
  );
  if (!wallet) return;
  const fields = { amount: 5, kind: 'income', accountId: wallet.id, occurredAt: someTime(random) } as const;
  const name = await record(life, (title) => transactions.create({ title, ...fields }), {
    moves: { [wallet.name]: 5 },
  });
  // At the next look this phone may not have heard of it.
  beliefs.get(name)!.shown = null;
};

/** An entry whose answer was lost looks like another one once it is changed elsewhere, until it is sent again. */
async function anyQuietEntry(life: Life): Promise<Transaction | null> {
  const { transactions } = (await takeOtherPhone(life)).transactions;
  const busy = inWork(life);
  return anyOf(
    life,
    transactions.filter((entry) => life.beliefs.has(nameOf(entry)) && !busy.has(nameOf(entry))),
  );
}

export const changeElsewhere: Idea = async (life) => {
  const entry = await anyQuietEntry(life);
  if (!entry) return;
  life.beliefs.get(nameOf(entry))!.touchedElsewhere = true;
  const request = { expectedVersion: entry.version, occurredAt: someTime(life.random) };
  // What this phone sends meanwhile may come first.
  await done(() => life.other.now.transactions.update(entry.id, request));
};

export const deleteElsewhere: Idea = async (life) => {
  const entry = await anyQuietEntry(life);
  if (entry) await archiveElsewhere(life, entry);
};

async function archiveElsewhere({ other, beliefs }: Life, entry: Transaction) {
  const { transactions, archive } = other.now.transactions;
  for (const gone of [entry, ...refundsOf(entry.id, transactions)]) {
    Object.assign(beliefs.get(nameOf(gone)) ?? {}, { shown: null, touchedElsewhere: true });
  }
  await done(() => archive(entry.id, entry.version));
}

/** What happened elsewhere shows here. With the feed nobody has to ask. */
async function seeNews(life: Life): Promise<void> {
  const { server, account, app, feed } = life;
  if (feed !== 'open') await app.now.sync.refreshRemote();
  const missing = () => differences(server, account, app.now, inWork(life));
  await waitUntil(async () => {
    await tryAgain(app);
    return missing().length === 0;
  }, 20_000).catch(() => {});
  assert.deepEqual(missing(), [], 'news from elsewhere is missing');
}

/** Whether everything from here could be sent or not. */
export const lookForNews: Idea = async (life) => {
  haveGoodConnection(life);
  life.server.misbehave({ on: 'P* /v1/*', trouble: 429, times: Number.POSITIVE_INFINITY });
  await seeNews(life);
  beOnTheRoad(life);
};

/** The feed tells nothing any more, and nobody notices, until it comes anew. */
export const loseOrFindFeed: Idea = async (life) => {
  if (life.feed === 'shut') return;
  life.feed = life.feed === 'open' ? 'silent' : 'open';
  life.server.turnFeed(life.feed);
};

/** The lists are there before the feed is, and the other phone is quicker. */
export const startBeforeFeed: Idea = async (life) => {
  const { server, feed } = life;
  haveGoodConnection(life);
  server.turnFeed('shut');
  await rest(life);
  await startAnew(life);
  await life.app.now.sync.refreshRemote();
  await pick(life.random, [writeElsewhere, changeElsewhere, deleteElsewhere])(life);
  const { now } = Date;
  const minutesLater = jest.spyOn(Date, 'now').mockImplementation(() => now() + 3 * 60_000);
  server.turnFeed(feed);
  if (feed !== 'shut') await waitUntil(() => life.app.now.sync.realtimeConnection === 'connected', 60_000);
  minutesLater.mockRestore();
  await seeNews(life);
  beOnTheRoad(life);
};

/** An entry is saved, the answer lost, and the other phone deletes it. Sent once more, it must not come back. */
export const deleteUnheard: Idea = async (life) => {
  const { server, app, beliefs } = life;
  if (inWork(life).size > 0) return;
  haveGoodConnection(life);
  server.misbehave({ on: 'POST /v1/transactions', trouble: 'lose-answer' });
  server.misbehave({ on: 'P* /v1/*', trouble: 'refuse', times: Number.POSITIVE_INFINITY });
  const name = await spend(life);
  const { transactions } = (await takeOtherPhone(life)).transactions;
  const entry = transactions.find(({ title }) => title === name);
  if (entry) {
    // What the feed tells meanwhile, this phone doesn't hear.
    server.cutOff();
    await archiveElsewhere(life, entry);
    server.bringBack();
    if (life.feed !== 'shut') await waitUntil(() => app.now.sync.realtimeConnection === 'connected', 60_000);
    await app.now.sync.refreshRemote();
    server.behave();
    await sendUntil(app, () => inWork(life).size === 0);
    await seeNews(life);
    beliefs.get(entry.title)!.shown = false;
  }
  beOnTheRoad(life);
};

/** Both phones put an entry into the same category, and each writes a note: neither vanishes without a word. */
export const sortOnBoth: Idea = async (life) => {
  const { server, account, app, queue, beliefs } = life;
  haveGoodConnection(life);
  const other = await takeOtherPhone(life);
  const stored = (id: string) => server.stored('transactions', account).find((held) => held.id === id);
  const busy = inWork(life);
  const { transactions, update } = app.now.transactions;
  const entry = anyOf(
    life,
    transactions.filter(({ id, kind, title, version }) => {
      const isQuiet = beliefs.has(title) && !busy.has(title) && stored(id)?.version === version;
      return kind === 'expense' && isQuiet && partsOf(server, account, id).length === 0;
    }),
  );
  const category = anyOf(life, liveCategories(other));
  if (!entry || !category) return;

  Object.assign(beliefs.get(entry.title)!, { note: null, touchedElsewhere: true });
  const { id, version: expectedVersion } = entry;
  const sort = { expectedVersion, categoryId: category.id };
  // Another one each time: a note that this phone has seen it may write over.
  const theirs = `theirs, after ${expectedVersion}`;
  server.cutOff();
  await other.transactions.update(id, { ...sort, note: theirs });
  await done(() => update(id, sort));
  await done(() => update(id, { expectedVersion, note: 'mine' }));
  server.bringBack();
  await sendUntil(app, () => !inWork(life).has(entry.title));
  const refused = await queue.listMutationConflicts(account.id);
  const isTold = refused.some(({ payload }) => payload.id === id);
  assert(isTold || stored(id)?.note === theirs, `${entry.title} was written over without a word`);
  beOnTheRoad(life);
};

/** An entry is corrected, and then refused: the other phone has archived its wallet. It comes back as it was corrected. */
export const payFromGoneWallet: Idea = async (life) => {
  const { server, account, app, queue, beliefs, random } = life;
  haveGoodConnection(life);
  const name = nextName(life);
  const wallet = { name, kind: 'cash', currencyCode: 'VND', openingBalance: 0 } as const;
  await record(life, () => app.now.accounts.create(wallet), { moves: { [name]: 0 } });
  const stored = () => server.stored('wallets', account).find((held) => held.name === name);
  const shown = () => app.now.accounts.accounts.find(({ id }) => id === stored()?.id);
  await sendUntil(app, shown);
  const { id: accountId } = stored()!;
  const other = await takeOtherPhone(life);
  Object.assign(beliefs.get(name)!, { shown: null, touchedElsewhere: true });
  server.cutOff();
  await other.accounts.archive(accountId, 1);

  const amount = between(random, 2, 900_000);
  const { name: title, belief } = begin(life, { note: null, moves: { [name]: -amount } });
  belief.touchedElsewhere = true;
  const { create, update } = app.now.transactions;
  const made = await create({ title, amount, kind: 'expense', accountId, occurredAt: someTime(random) });
  await done(() => update(made.id, { expectedVersion: 1, note: 'corrected' }));
  server.bringBack();
  const findRefused = async () =>
    (await queue.listMutationConflicts(account.id)).find(
      ({ payload }) => (payload.request as { title?: string } | undefined)?.title === title,
    );
  await sendUntil(app, findRefused);

  const refused = (await findRefused())!;
  const next = server.stored('wallets', account).find(({ deletedAt }) => !deletedAt)!;
  belief.moves = { [next.name]: -amount };
  const request = { ...(refused.payload.request as object), accountId: next.id };
  await queue.retryMutationConflict(refused, { ...refused.payload, request });
  await sendUntil(app, async () => {
    await app.now.accounts.refresh();
    return shown()?.archived && app.now.transactions.transactions.some((entry) => entry.title === title);
  });
  Object.assign(belief, { shown: true, times: 1, note: 'corrected' });
  beOnTheRoad(life);
};

/** Without a connection an entry is put into a category that the other phone deletes: it outlives the category. */
export const payIntoGoneCategory: Idea = async (life) => {
  const { server, account, app, beliefs } = life;
  haveGoodConnection(life);
  const name = await record(life, (name) => app.now.transactions.createCategory({ name, kind: 'expense' }));
  await sendUntil(app, () => !inWork(life).has(name));
  const other = await takeOtherPhone(life);
  const category = liveCategories(other).find((held) => held.name === name)!;
  server.cutOff();
  Object.assign(beliefs.get(name)!, { shown: null, touchedElsewhere: true });
  await other.transactions.archiveCategory(category.id, category.version);
  const title = await spend(life, undefined, category);
  const belief = title && beliefs.get(title);
  if (belief) {
    // This phone may hear of the category's end before it can send the entry without it.
    belief.shown = null;
    server.bringBack();
    await sendUntil(app, () => !inWork(life).has(title));
    const isKept = server.stored('transactions', account).some((entry) => entry.title === title);
    assert(isKept, `${title} is gone with its category`);
    belief.shown = true;
  }
  beOnTheRoad(life);
};
