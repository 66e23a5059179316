import assert from 'node:assert/strict';
import { activeWallets } from '@/src/ledger/activeWallets';
import { calculateBalance, transactionsUpToStatement } from '@/src/ledger/guestReconciliation';
import {
  decodeReconciliationRequest,
  encodeReconciliationRequest,
  type ReconciliationRequest,
} from '@/src/ledger/reconciliation';
import type { Transaction } from '@/src/ledger/records';
import type { RefreshOptions } from '@/src/sync/useServerLoad';
import type { ReconciliationOutcome } from '@/src/transactions/reconcile/sendReconciliation';
import { crashAfterWrites } from './crashAtEveryWrite';
import { pick, randomInteger } from './random';
import { getServerRecords, nameOf } from './syncExpectations';
import {
  expectNewRecord,
  pickRecord,
  restartApp,
  type SyncAction,
  type SyncSimulation,
  sendPendingChanges,
  simulateBadConnection,
  simulateGoodConnection,
  sortByName,
  waitForStoredReplies,
} from './syncSimulation';
import { waitUntil } from './waitUntil';

const isAdjustment = ({ title }: Transaction) => title === 'Điều chỉnh đối soát';

const isUpToDate = ({ app, reconciliation }: SyncSimulation) =>
  reconciliation.isUpToDate(app.providers.transactions, app.providers.sync);

export const reconcileWallet: SyncAction = async (simulation) => {
  const { app } = simulation;
  simulateGoodConnection(simulation);
  await waitUntil(async () => {
    await sendPendingChanges(app);
    if (app.providers.transactions.error) await app.providers.transactions.refresh();
    await app.waitForRender();
    return isUpToDate(simulation);
  }, 60_000);
  simulateBadConnection(simulation);
  const wallet = pickRecord(simulation, activeWallets(app.providers.accounts.accounts));
  if (wallet) await reconcileWithStatement(simulation, wallet.name);
};

/**
 * Reconciles a wallet with a bank statement. The statement includes fees and interest that the user has not recorded,
 * and doesn't include all transactions yet.
 */
async function reconcileWithStatement(simulation: SyncSimulation, walletName: string): Promise<void> {
  const { server, account, app, random, expectations, unrecordedFees } = simulation;
  // The user acts only after the screen shows the result of the last reconciliation.
  await app.waitForRender();
  const { accounts, transactions } = app.providers;
  const wallet = accounts.accounts.find(({ name }) => name === walletName);
  if (!wallet || !isUpToDate(simulation)) return;

  const fees = (unrecordedFees.get(wallet.name) ?? 0) + 1000 * randomInteger(random, -9, 9);
  unrecordedFees.set(wallet.name, fees);
  const statementDate = '2026-03-31';
  const selected = sortByName(
    transactionsUpToStatement(transactions.transactions, wallet, statementDate),
  ).filter(
    (transaction) =>
      isAdjustment(transaction) || transaction.reconciledAccountIds?.includes(wallet.id) || random() < 0.7,
  );
  const getWalletChange = (name: string) => expectations.get(name)?.walletChanges[wallet.name] ?? 0;
  const sumWalletChanges = (selection: Transaction[]) =>
    selection.reduce((sum, transaction) => sum + getWalletChange(nameOf(transaction)), 0);
  const recorded = selected.filter((transaction) => !isAdjustment(transaction));
  const statementBalance = getWalletChange(wallet.name) + sumWalletChanges(recorded) + fees;
  const difference = statementBalance - calculateBalance(wallet, selected);
  const { name, expectation } = expectNewRecord(simulation, {
    note: null,
    walletChanges: { [wallet.name]: difference },
  });
  const request = {
    accountId: wallet.id,
    statementDate,
    statementBalance,
    selectedTransactionIds: selected.map(({ id }) => id),
    reason: name,
  };
  const result = await submitReconciliation(simulation, encodeReconciliationRequest(request));
  // If the result is unknown, the user can also start a new reconciliation instead of repeating the request.
  if (result === 'unconfirmed') return reconcileWithStatement(simulation, walletName);
  if (result === 'refused') return;
  if (!result.refreshFailed) expectation.isShown = difference !== 0;
  const adjustments = server
    .stored('transactions', account)
    .filter(
      (transaction) =>
        isAdjustment(transaction) && !transaction.deletedAt && transaction.accountId === wallet.id,
    );
  assert.equal(
    sumWalletChanges(adjustments),
    fees,
    `The adjustments of ${wallet.name} don't equal the fees and interest on the statement`,
  );
}

/** Repeats a reconciliation whose result is unknown. */
export const retryReconciliation: SyncAction = async (simulation) => {
  const { account, app, reconciliation, random } = simulation;
  const savedRequests = await reconciliation.journal.list(account.id);
  await app.waitForRender();
  if (savedRequests.length === 0 || app.providers.sync.pendingCount > 0) return;
  const { payload, id } = pick(random, savedRequests);
  await submitReconciliation(simulation, payload, id);
};

/** Sends a reconciliation. Sometimes, the app crashes while it does so. */
async function submitReconciliation(
  simulation: SyncSimulation,
  payload: string,
  savedId?: string,
): Promise<ReconciliationOutcome> {
  const { server, account, session, app, reconciliation, random, expectations } = simulation;
  const { accounts, transactions } = app.providers;
  const crashesApp = random() < 0.3;
  if (crashesApp) {
    await waitForStoredReplies(simulation);
    await crashAfterWrites(randomInteger(random, 0, 12));
  }
  const request = decodeReconciliationRequest(payload)!;
  const expectation = expectations.get(request.reason)!;
  // A repeated request may succeed after all, so the adjustment may or may not appear.
  expectation.isShown = null;
  let result = 'unconfirmed' as ReconciliationOutcome;
  const sender = {
    owner: account.id,
    apply: (id: string, statement: ReconciliationRequest) =>
      reconciliation.applyOnServer(session, id, statement),
    loadLists: (options?: RefreshOptions) => reconciliation.reloadLists([transactions, accounts], options),
    isOpen: () => true,
    onResult: (newResult: ReconciliationOutcome) => {
      result = newResult;
    },
  };
  await reconciliation.sendReconciliation(sender, payload, savedId);
  if (crashesApp) {
    await restartApp(simulation);
    result = 'unconfirmed';
  } else if (result === 'unconfirmed') {
    const savedRequests = await reconciliation.journal.list(account.id);
    assert(
      savedRequests.some((row) => row.payload === payload),
      'The request was not saved for a retry',
    );
  }

  if (result === 'refused') {
    const recordIds = [request.accountId, ...request.selectedTransactionIds];
    const archived = getServerRecords(server, account).filter(({ deletedAt }) => deletedAt);
    assert(
      archived.some(({ id }) => recordIds.includes(id)),
      `${request.reason} was rejected, although nothing in it is archived`,
    );
    Object.assign(expectation, { isShown: false, storedCount: 0 });
  }
  if (typeof result !== 'string') expectation.storedCount = result.difference === 0 ? 0 : 1;
  if (typeof result === 'string' || result.refreshFailed) {
    // The server makes a new version of each transaction whose selection changes. This phone may not have received
    // these versions yet.
    for (const transaction of server.stored('transactions', account)) {
      const isInWallet = [transaction.accountId, transaction.destinationAccountId].includes(
        request.accountId,
      );
      if (isInWallet && expectations.has(nameOf(transaction)))
        expectations.get(nameOf(transaction))!.changedOnOtherPhone = true;
    }
  }
  return result;
}
