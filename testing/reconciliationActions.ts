/*
 * Simulates a user who reconciles wallets with invented bank statements, and checks that the
 * adjustments on the server add up to exactly the fees and interest that only the statements know.
 * reconcileWallet first brings the app up to date, then reconcileWithStatement invents a statement
 * and works out the expected adjustment. submitReconciliation sends the request, sometimes with a
 * crash, and records what is now known about the result. retryReconciliation sends a saved request
 * again through the same path. The steps share the simulation's expectations, found by record
 * name, and its unrecordedFees, found by wallet name.
 */
import assert from 'node:assert/strict';
import { activeWallets } from '@/src/ledger/activeWallets';
import { calculateBalance, getTransactionsUpToStatement } from '@/src/ledger/guestReconciliation';
import {
  decodeReconciliationRequest,
  encodeReconciliationRequest,
  type ReconciliationRequest,
} from '@/src/ledger/reconciliation';
import type { Transaction } from '@/src/ledger/records';
import type { RefreshOptions } from '@/src/sync/useServerLoad';
import type { ReconciliationOutcome } from '@/src/transactions/reconcile/sendReconciliation';
import { crashAfterWrites } from './crashAtEveryWrite';
import { pickRandomInteger, pickRandomItem } from './random';
import { getRecordName, getServerRecords } from './syncExpectations';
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
  // The good connection lasts only until the app is up to date. The reconciliation itself has to
  // cope with the bad one.
  simulateGoodConnection(simulation);
  await waitUntil(async () => {
    await sendPendingChanges(app);
    if (app.providers.transactions.error) await app.providers.transactions.refresh();
    await app.waitForRender();
    return isUpToDate(simulation);
  }, 60_000);
  simulateBadConnection(simulation);
  const wallet = pickRecord(simulation, activeWallets(app.providers.accounts.accounts));
  // Passes the name instead of the record, because the wallet is looked up again after each render
  // and each new attempt.
  if (wallet) await reconcileWithStatement(simulation, wallet.name);
};

/** Compares a wallet with a simulated bank statement. Some transactions are missing in the app or on the statement. */
async function reconcileWithStatement(simulation: SyncSimulation, walletName: string): Promise<void> {
  const { server, account, app, random, expectations, unrecordedFees } = simulation;
  // Waits until the screen shows the result of the last reconciliation.
  await app.waitForRender();
  const { accounts, transactions } = app.providers;
  const wallet = accounts.accounts.find(({ name }) => name === walletName);
  // After an attempt with an unknown result, the wallet can be missing or the lists can be
  // outdated. The action then ends without an error.
  if (!wallet || !isUpToDate(simulation)) return;

  // This is a running total over all statements of the wallet, not the fee of one statement. If it
  // was -3000 and the draw is 5, it becomes 2000. It is stored before sending and kept after a
  // refusal, so the next statement contains it as well.
  const walletFees = (unrecordedFees.get(wallet.name) ?? 0) + 1000 * pickRandomInteger(random, -9, 9);
  unrecordedFees.set(wallet.name, walletFees);
  const statementDate = '2026-03-31';
  // Sorting by name makes the random draws independent of the order in the app's list. Adjustments
  // and transactions already reconciled for this wallet are always selected and use up no draw. Of
  // the others, about 70% are selected.
  const selectedTransactions = sortByName(
    getTransactionsUpToStatement(transactions.transactions, wallet, statementDate),
  ).filter(
    (transaction) =>
      isAdjustment(transaction) || transaction.reconciledAccountIds?.includes(wallet.id) || random() < 0.7,
  );
  const getWalletChange = (name: string) => expectations.get(name)?.walletChanges[wallet.name] ?? 0;
  const sumWalletChanges = (selection: Transaction[]) =>
    selection.reduce((sum, transaction) => sum + getWalletChange(getRecordName(transaction)), 0);
  const recordedTransactions = selectedTransactions.filter((transaction) => !isAdjustment(transaction));
  // The bank doesn't know the app's adjustments, so they are left out here, but calculateBalance
  // below gets them. With 500,000 from the wallet's own record, -120,000 from transactions and
  // 2000 in fees, the statement says 382,000. If the app arrives at 377,000 because of an earlier
  // adjustment of -3000, the new adjustment is 5000.
  const statementBalance = getWalletChange(wallet.name) + sumWalletChanges(recordedTransactions) + walletFees;
  const adjustmentAmount = statementBalance - calculateBalance(wallet, selectedTransactions);
  // The expectation must exist before the request is sent, because submitReconciliation finds it
  // through the reason, which is this name.
  const { name, expectation } = expectNewRecord(simulation, {
    note: null,
    walletChanges: { [wallet.name]: adjustmentAmount },
  });
  const reconciliationRequest = {
    accountId: wallet.id,
    statementDate,
    statementBalance,
    selectedTransactionIds: selectedTransactions.map(({ id }) => id),
    reason: name,
  };
  const reconciliationResult = await submitReconciliation(
    simulation,
    encodeReconciliationRequest(reconciliationRequest),
  );
  // If the result is unknown, the user tries again.
  if (reconciliationResult === 'unconfirmed') return reconcileWithStatement(simulation, walletName);
  if (reconciliationResult === 'refused') return;
  // A difference of 0 creates no adjustment, so there is nothing to show. If the refresh failed,
  // isShown stays null, since the screen may lag behind the server.
  if (!reconciliationResult.refreshFailed) expectation.isShown = adjustmentAmount !== 0;
  const adjustments = server
    .stored('transactions', account)
    .filter(
      (transaction) =>
        isAdjustment(transaction) && !transaction.deletedAt && transaction.accountId === wallet.id,
    );
  // Holds across several statements, because each new adjustment covers only what the earlier ones
  // lack: -3000 and 5000 add up to the fees of 2000.
  assert.equal(
    sumWalletChanges(adjustments),
    walletFees,
    `The adjustments of ${wallet.name} don't equal the fees and interest on the statement`,
  );
}

/** Repeats a reconciliation whose result is unknown, for example because the app crashed. */
export const retryReconciliation: SyncAction = async (simulation) => {
  const { account, app, reconciliation, random } = simulation;
  const savedRequests = await reconciliation.journal.list(account.id);
  await app.waitForRender();
  // Local changes that still wait to be sent rule out a retry for now.
  if (savedRequests.length === 0 || app.providers.sync.pendingCount > 0) return;
  const { payload, id } = pickRandomItem(random, savedRequests);
  // Passing the saved id continues the stored request instead of starting a new one.
  await submitReconciliation(simulation, payload, id);
};

/** Sends a reconciliation to the server. In some cases, the app crashes at the same time. */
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
    await crashAfterWrites(pickRandomInteger(random, 0, 12));
  }
  const reconciliationRequest = decodeReconciliationRequest(payload)!;
  // Saved payloads have a reason too, which reconcileWithStatement registered when it first sent
  // them.
  const expectation = expectations.get(reconciliationRequest.reason)!;
  // It is unknown whether the reconciliation was saved.
  expectation.isShown = null;
  // The value stands if onResult is never called. The cast keeps TypeScript from narrowing the
  // variable to 'unconfirmed', as it doesn't see the assignment in the callback and would reject
  // the comparisons below.
  let reconciliationResult = 'unconfirmed' as ReconciliationOutcome;
  const submissionOptions = {
    owner: account.id,
    apply: (id: string, statement: ReconciliationRequest) =>
      reconciliation.applyOnServer(session, id, statement),
    loadLists: (options?: RefreshOptions) => reconciliation.reloadLists([transactions, accounts], options),
    isScreenOpen: () => true,
    onResult: (newResult: ReconciliationOutcome) => {
      reconciliationResult = newResult;
    },
  };
  await reconciliation.sendReconciliation(submissionOptions, payload, savedId);
  if (crashesApp) {
    await restartApp(simulation);
    // Replaces even a result that arrived, because the app that received it is gone and the user
    // can't know it.
    reconciliationResult = 'unconfirmed';
  } else if (reconciliationResult === 'unconfirmed') {
    const savedRequests = await reconciliation.journal.list(account.id);
    // Without a crash, an unknown result must leave the request in the journal, or
    // retryReconciliation could never pick it up.
    assert(
      savedRequests.some((row) => row.payload === payload),
      'The request was not saved for a retry',
    );
  }

  // A refusal is accepted only if the wallet or a selected transaction has been archived on the
  // server, which the app may not have known when it built the request.
  if (reconciliationResult === 'refused') {
    const recordIds = [reconciliationRequest.accountId, ...reconciliationRequest.selectedTransactionIds];
    const archivedRecords = getServerRecords(server, account).filter(({ deletedAt }) => deletedAt);
    assert(
      archivedRecords.some(({ id }) => recordIds.includes(id)),
      `${reconciliationRequest.reason} was rejected, although nothing in it is archived`,
    );
    Object.assign(expectation, { isShown: false, storedCount: 0 });
  }
  // An object means that the server answered. How many records it stored is then certain, even if
  // the refresh afterwards failed.
  if (typeof reconciliationResult !== 'string')
    expectation.storedCount = reconciliationResult.difference === 0 ? 0 : 1;
  if (typeof reconciliationResult === 'string' || reconciliationResult.refreshFailed) {
    // This phone may not know the latest versions of these transactions, so conflicts are allowed.
    for (const transaction of server.stored('transactions', account)) {
      // A transfer belongs to two wallets, so the destination counts as well.
      const isInWallet = [transaction.accountId, transaction.destinationAccountId].includes(
        reconciliationRequest.accountId,
      );
      // Records without an expectation are skipped.
      if (isInWallet && expectations.has(getRecordName(transaction)))
        expectations.get(getRecordName(transaction))!.changedOnOtherPhone = true;
    }
  }
  return reconciliationResult;
}
