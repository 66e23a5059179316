import assert from 'node:assert/strict';
import { activeWallets } from '@/src/ledger/activeWallets';
import type { Transaction } from '@/src/ledger/records';
import { getRefunds } from '@/src/ledger/refunds';
import { pickRandomInteger, pickRandomItem } from './random';
import { findDifferences, getRecordName, getServerSplits, getUndeletedCategories } from './syncExpectations';
import {
  createRandomTime,
  createRecord,
  expectNewRecord,
  getNextName,
  getPendingRecordNames,
  pickRecord,
  restartApp,
  retryFailedLoads,
  type SyncAction,
  type SyncSimulation,
  sendUntil,
  simulateBadConnection,
  simulateGoodConnection,
  trySave,
  waitForStoredReplies,
} from './syncSimulation';
import { createRandomExpense } from './userActions';
import { waitUntil } from './waitUntil';

/** Reloads all lists on the other phone. */
async function refreshOtherPhone({ app, otherApp, feedState }: SyncSimulation) {
  const isFeedConnected = () => app.providers.sync.realtimeConnection === 'connected';
  if (feedState !== 'shut') await waitUntil(isFeedConnected, 3000).catch(() => {});
  await otherApp.providers.sync.refreshRemote();
  await otherApp.waitForRender();
  return otherApp.providers;
}

export const createIncomeOnOtherPhone: SyncAction = async (simulation) => {
  const { random, expectations } = simulation;
  const { accounts, transactions } = await refreshOtherPhone(simulation);
  // Skips wallets with pending changes, because their ids may be different on this phone.
  const pendingRecordNames = getPendingRecordNames(simulation);
  const wallet = pickRecord(
    simulation,
    activeWallets(accounts.accounts).filter(({ name }) => !pendingRecordNames.has(name)),
  );
  if (!wallet) return;
  const incomeFields = {
    amount: 5,
    kind: 'income',
    accountId: wallet.id,
    occurredAt: createRandomTime(random),
  } as const;
  const name = await createRecord(simulation, (title) => transactions.create({ title, ...incomeFields }), {
    walletChanges: { [wallet.name]: 5 },
  });
  // It is unknown whether this phone has already received the transaction.
  expectations.get(name)!.isShown = null;
};

/** Picks a transaction that has no pending changes on this phone. */
async function pickSyncedTransaction(simulation: SyncSimulation): Promise<Transaction | null> {
  const { transactions } = (await refreshOtherPhone(simulation)).transactions;
  const pendingRecordNames = getPendingRecordNames(simulation);
  return pickRecord(
    simulation,
    transactions.filter(
      (transaction) =>
        simulation.expectations.has(getRecordName(transaction)) &&
        !pendingRecordNames.has(getRecordName(transaction)),
    ),
  );
}

export const editTransactionOnOtherPhone: SyncAction = async (simulation) => {
  const transaction = await pickSyncedTransaction(simulation);
  if (!transaction) return;
  simulation.expectations.get(getRecordName(transaction))!.changedOnOtherPhone = true;
  const editRequest = {
    expectedVersion: transaction.version,
    occurredAt: createRandomTime(simulation.random),
  };
  // The server may reject this edit, because this phone may edit the same transaction.
  await trySave(() => simulation.otherApp.providers.transactions.update(transaction.id, editRequest));
};

export const archiveTransactionOnOtherPhone: SyncAction = async (simulation) => {
  const transaction = await pickSyncedTransaction(simulation);
  if (transaction) await archiveWithRefundsOnOtherPhone(simulation, transaction);
};

async function archiveWithRefundsOnOtherPhone(
  { otherApp, expectations }: SyncSimulation,
  transaction: Transaction,
) {
  const { transactions, archive } = otherApp.providers.transactions;
  for (const archivedTransaction of [transaction, ...getRefunds(transaction.id, transactions)]) {
    Object.assign(expectations.get(getRecordName(archivedTransaction)) ?? {}, {
      isShown: null,
      changedOnOtherPhone: true,
    });
  }
  await trySave(() => archive(transaction.id, transaction.version));
}

/** Waits until this phone shows all changes from the other phone. */
async function waitForRemoteChanges(simulation: SyncSimulation): Promise<void> {
  const { server, account, app, feedState } = simulation;
  if (feedState !== 'open') await app.providers.sync.refreshRemote();
  const getDifferences = () =>
    findDifferences(server, account, app.providers, getPendingRecordNames(simulation));
  await waitUntil(async () => {
    await retryFailedLoads(app);
    return getDifferences().length === 0;
  }, 20_000).catch(() => {});
  assert.deepEqual(getDifferences(), [], 'changes from the other phone are missing');
}

/** This phone must receive changes from the other phone, even if it can't send its own. */
export const refreshWhileSendingFails: SyncAction = async (simulation) => {
  simulateGoodConnection(simulation);
  simulation.server.injectFault({ on: 'P* /v1/*', fault: 429, times: Number.POSITIVE_INFINITY });
  await waitForRemoteChanges(simulation);
  simulateBadConnection(simulation);
};

/** Turns the realtime feed on or off. While it is off, this phone receives no changes. */
export const toggleRealtimeFeed: SyncAction = async (simulation) => {
  if (simulation.feedState === 'shut') return;
  simulation.feedState = simulation.feedState === 'open' ? 'silent' : 'open';
  simulation.server.setFeedState(simulation.feedState);
};

/** The other phone changes a record while this phone is connecting to the realtime feed. */
export const changeBeforeFeedConnects: SyncAction = async (simulation) => {
  const { server, feedState } = simulation;
  simulateGoodConnection(simulation);
  server.setFeedState('shut');
  await waitForStoredReplies(simulation);
  await restartApp(simulation);
  await simulation.app.providers.sync.refreshRemote();
  await pickRandomItem(simulation.random, [
    createIncomeOnOtherPhone,
    editTransactionOnOtherPhone,
    archiveTransactionOnOtherPhone,
  ])(simulation);
  const { now } = Date;
  const clockMock = jest.spyOn(Date, 'now').mockImplementation(() => now() + 3 * 60_000);
  server.setFeedState(feedState);
  if (feedState !== 'shut')
    await waitUntil(() => simulation.app.providers.sync.realtimeConnection === 'connected', 60_000);
  clockMock.mockRestore();
  await waitForRemoteChanges(simulation);
  simulateBadConnection(simulation);
};

/**
 * The other phone archives an expense that this phone is still sending. This phone must not create the expense again.
 */
export const archiveBeforeRetriedCreate: SyncAction = async (simulation) => {
  const { server, app, expectations } = simulation;
  if (getPendingRecordNames(simulation).size > 0) return;
  simulateGoodConnection(simulation);
  server.injectFault({ on: 'POST /v1/transactions', fault: 'lose-reply' });
  server.injectFault({ on: 'P* /v1/*', fault: 'disconnect', times: Number.POSITIVE_INFINITY });
  const name = await createRandomExpense(simulation);
  const { transactions } = (await refreshOtherPhone(simulation)).transactions;
  const transaction = transactions.find(({ title }) => title === name);
  if (transaction) {
    // While offline, this phone can't receive the change through the realtime feed.
    server.goOffline();
    await archiveWithRefundsOnOtherPhone(simulation, transaction);
    server.goOnline();
    if (simulation.feedState !== 'shut')
      await waitUntil(() => app.providers.sync.realtimeConnection === 'connected', 60_000);
    await app.providers.sync.refreshRemote();
    server.clearFaults();
    await sendUntil(app, () => getPendingRecordNames(simulation).size === 0);
    await waitForRemoteChanges(simulation);
    expectations.get(transaction.title)!.isShown = false;
  }
  simulateBadConnection(simulation);
};

/** Both phones edit the same transaction. The note from the other phone must not be lost. */
export const categorizeOnBothPhones: SyncAction = async (simulation) => {
  const { server, account, app, queue, expectations } = simulation;
  simulateGoodConnection(simulation);
  const otherPhone = await refreshOtherPhone(simulation);
  const getStoredTransaction = (id: string) =>
    server.stored('transactions', account).find((row) => row.id === id);
  const pendingRecordNames = getPendingRecordNames(simulation);
  const { transactions, update } = app.providers.transactions;
  const transaction = pickRecord(
    simulation,
    transactions.filter(({ id, kind, title, version }) => {
      const isSynced =
        expectations.has(title) &&
        !pendingRecordNames.has(title) &&
        getStoredTransaction(id)?.version === version;
      return kind === 'expense' && isSynced && getServerSplits(server, account, id).length === 0;
    }),
  );
  const category = pickRecord(simulation, getUndeletedCategories(otherPhone));
  if (!transaction || !category) return;

  Object.assign(expectations.get(transaction.title)!, { note: null, changedOnOtherPhone: true });
  const { id, version: expectedVersion } = transaction;
  const request = { expectedVersion, categoryId: category.id };
  // Uses a new note each time, so that the transaction really changes.
  const otherPhoneNote = `theirs, after ${expectedVersion}`;
  server.goOffline();
  await otherPhone.transactions.update(id, { ...request, note: otherPhoneNote });
  await trySave(() => update(id, request));
  await trySave(() => update(id, { expectedVersion, note: 'mine' }));
  server.goOnline();
  await sendUntil(app, () => !getPendingRecordNames(simulation).has(transaction.title));
  const conflicts = await queue.listMutationConflicts(account.id);
  const hasConflict = conflicts.some(({ payload }) => payload.id === id);
  assert(
    hasConflict || getStoredTransaction(id)?.note === otherPhoneNote,
    `${transaction.title} was overwritten without a conflict`,
  );
  simulateBadConnection(simulation);
};

/** This phone creates an expense from a wallet that was archived on the other phone. The expense must not be lost. */
export const payFromArchivedWallet: SyncAction = async (simulation) => {
  const { server, account, app, queue, expectations, random } = simulation;
  simulateGoodConnection(simulation);
  const name = getNextName(simulation);
  const wallet = { name, kind: 'cash', currencyCode: 'VND', openingBalance: 0 } as const;
  await createRecord(simulation, () => app.providers.accounts.create(wallet), {
    walletChanges: { [name]: 0 },
  });
  const getStoredWallet = () => server.stored('wallets', account).find((row) => row.name === name);
  const findShownWallet = () =>
    app.providers.accounts.accounts.find(({ id }) => id === getStoredWallet()?.id);
  await sendUntil(app, findShownWallet);
  const { id: accountId } = getStoredWallet()!;
  const otherPhone = await refreshOtherPhone(simulation);
  Object.assign(expectations.get(name)!, { isShown: null, changedOnOtherPhone: true });
  server.goOffline();
  await otherPhone.accounts.archive(accountId, 1);

  const amount = pickRandomInteger(random, 2, 900_000);
  const { name: title, expectation } = expectNewRecord(simulation, {
    note: null,
    walletChanges: { [name]: -amount },
  });
  expectation.changedOnOtherPhone = true;
  const { create, update } = app.providers.transactions;
  const createdExpense = await create({
    title,
    amount,
    kind: 'expense',
    accountId,
    occurredAt: createRandomTime(random),
  });
  await trySave(() => update(createdExpense.id, { expectedVersion: 1, note: 'corrected' }));
  server.goOnline();
  const findConflict = async () =>
    (await queue.listMutationConflicts(account.id)).find(
      ({ payload }) => (payload.request as { title?: string } | undefined)?.title === title,
    );
  await sendUntil(app, findConflict);

  const conflict = (await findConflict())!;
  const otherWallet = server.stored('wallets', account).find(({ deletedAt }) => !deletedAt)!;
  expectation.walletChanges = { [otherWallet.name]: -amount };
  const request = { ...(conflict.payload.request as object), accountId: otherWallet.id };
  await queue.retryMutationConflict(conflict, { ...conflict.payload, request });
  await sendUntil(app, async () => {
    await app.providers.accounts.refresh();
    return (
      findShownWallet()?.archived &&
      app.providers.transactions.transactions.some((transaction) => transaction.title === title)
    );
  });
  Object.assign(expectation, { isShown: true, storedCount: 1, note: 'corrected' });
  simulateBadConnection(simulation);
};

/** This phone creates an expense in a category that the other phone deletes. The expense must not be lost. */
export const spendInDeletedCategory: SyncAction = async (simulation) => {
  const { server, account, app, expectations } = simulation;
  simulateGoodConnection(simulation);
  const name = await createRecord(simulation, (name) =>
    app.providers.transactions.createCategory({ name, kind: 'expense' }),
  );
  await sendUntil(app, () => !getPendingRecordNames(simulation).has(name));
  const otherPhone = await refreshOtherPhone(simulation);
  const category = getUndeletedCategories(otherPhone).find((row) => row.name === name)!;
  server.goOffline();
  Object.assign(expectations.get(name)!, { isShown: null, changedOnOtherPhone: true });
  await otherPhone.transactions.archiveCategory(category.id, category.version);
  const title = await createRandomExpense(simulation, undefined, category);
  const expectation = title && expectations.get(title);
  if (expectation) {
    // It is unknown whether this phone sends the expense before the category is deleted.
    expectation.isShown = null;
    server.goOnline();
    await sendUntil(app, () => !getPendingRecordNames(simulation).has(title));
    const isExpenseStored = server
      .stored('transactions', account)
      .some((transaction) => transaction.title === title);
    assert(isExpenseStored, `${title} was lost together with its category`);
    expectation.isShown = true;
  }
  simulateBadConnection(simulation);
};
