/*
 * Plays user actions in which a refused or badly ordered request could damage a related record.
 * While an outcome is open, the affected expectations are set to unknown; once the pending changes
 * have left the queue, the actions record or assert what must hold. Two of them start from an
 * expense with a refund, which a shared helper creates and sends first. Apart from an early return
 * in the category case, they finish by restoring the bad connection for the actions that follow.
 */
import assert from 'node:assert/strict';
import { getRecordName, getUndeletedCategories } from './syncExpectations';
import {
  createRandomTime,
  createRecord,
  getPendingRecordNames,
  type SyncAction,
  type SyncSimulation,
  sendUntil,
  simulateBadConnection,
  simulateGoodConnection,
  trySave,
} from './syncSimulation';
import { createRandomExpense, getExpenses } from './userActions';

/**
 * Keeps a fault active for repeated requests, so that a retry is refused as well.
 */
const unlimitedTimes = { times: Number.POSITIVE_INFINITY };

/**
 * The server rejects a new category, because its name is already used. An expense in this category must not be lost.
 */
export const spendInRejectedCategory: SyncAction = async (simulation) => {
  const { server, account, app, queue, expectations } = simulation;
  // This step is skipped if another new category is pending, because the server would reject it too.
  if (
    queue
      .getQueueStore(account.id)
      .snapshot()
      ?.some(({ kind }) => kind === 'category.create')
  )
    return;
  // While offline, the category can't be refused yet, so the user can still choose it for the
  // expense.
  server.goOffline();
  const categoryName = await createRecord(simulation, (categoryName) =>
    app.providers.transactions.createCategory({ name: categoryName, kind: 'expense' }),
  );
  Object.assign(expectations.get(categoryName)!, { isShown: null, storedCount: 'at most 1' });
  await app.waitForRender();
  const category = getUndeletedCategories(app.providers).find((candidate) => candidate.name === categoryName);
  const title = await createRandomExpense(simulation, undefined, category);
  const expectation = title && expectations.get(title);
  if (expectation) {
    // The result is unknown until the expense is sent.
    expectation.isShown = null;
    // Nothing is awaited between going online and setting the fault, so the app gets no turn to
    // send the category before the refusal is in place.
    simulateGoodConnection(simulation);
    server.injectFault({ on: 'POST /v1/categories', fault: 409, ...unlimitedTimes });
    const findConflict = async () =>
      (await queue.listMutationConflicts(account.id)).find(
        ({ payload }) => (payload.request as { name?: string } | undefined)?.name === categoryName,
      );
    await sendUntil(app, findConflict);
    // The expense has to leave the queue and be shown only after this conflict is removed, even
    // though its category was refused.
    await queue.removeMutationConflict((await findConflict())!.id, account.id);
    await sendUntil(app, () => !getPendingRecordNames(simulation).has(title));
    expectation.isShown = true;
  }
  simulateBadConnection(simulation);
};

/** Creates an expense with a refund. */
async function createRefundedExpense(simulation: SyncSimulation) {
  const { app, expectations } = simulation;
  simulateGoodConnection(simulation);
  const title = await createRandomExpense(simulation);
  await app.waitForRender();
  // Searches again on each call, so the code below gets the current record and not one from before
  // sending.
  const findExpense = () => getExpenses(simulation).find((transaction) => transaction.title === title);
  if (!title || !findExpense()) return null;
  // The refund is 1 less than the expense, for example 49,999 for 50,000. For an expense above 2,
  // it therefore exceeds the amount of 1 that reduceRefundedExpense sets later.
  const refundRequest = {
    amount: findExpense()!.amount - 1,
    occurredAt: createRandomTime(simulation.random),
  };
  // The refund must credit the wallet that the expense debited, so the wallet is read from the
  // expense's own expectation.
  const [wallet] = Object.keys(expectations.get(title)!.walletChanges) as [string];
  const note = await createRecord(
    simulation,
    (note) => app.providers.transactions.createRefund(findExpense()!.id, { note, ...refundRequest }),
    { note: null, walletChanges: { [wallet]: refundRequest.amount } },
  );
  await sendUntil(app, () => ![title, note].some((name) => getPendingRecordNames(simulation).has(name)));
  await app.waitForRender();
  const refund = app.providers.transactions.transactions.find(
    (transaction) => getRecordName(transaction) === note,
  );
  return refund ? { expense: findExpense()!, refund, wallet } : null;
}

/** The server refuses to archive an expense that has a refund. The app must either keep or archive both. */
export const archiveRefundedExpense: SyncAction = async (simulation) => {
  const { server, account, app, expectations, random } = simulation;
  const createdRecords = await createRefundedExpense(simulation);
  if (createdRecords) {
    const { expense, refund } = createdRecords;
    const recordNames = [expense, refund].map(getRecordName);
    for (const name of recordNames) {
      Object.assign(expectations.get(name)!, { isShown: null, note: null, changedOnOtherPhone: true });
    }
    server.injectFault({ on: `DELETE /v1/transactions/${expense.id}`, fault: 409, ...unlimitedTimes });
    // In about half of the cases, the archiving starts offline and can be refused only after the
    // connection returns.
    if (random() < 0.5) server.goOffline();
    await trySave(() => app.providers.transactions.archive(expense.id, expense.version));
    server.goOnline();
    await sendUntil(app, () => !recordNames.some((name) => getPendingRecordNames(simulation).has(name)));
    // Collects the names that are still undeleted on the server. Two names mean that both records
    // were kept, and none means that both were archived. Exactly one means that the pair was torn
    // apart.
    const remainingNames = server
      .stored('transactions', account)
      .flatMap((transaction) =>
        recordNames.includes(getRecordName(transaction)) && !transaction.deletedAt
          ? getRecordName(transaction)
          : [],
      );
    assert.notEqual(
      remainingNames.length,
      1,
      `Only ${remainingNames} remains of the expense and its refund (${recordNames})`,
    );
  }
  simulateBadConnection(simulation);
};

/**
 * The user archives a refund while offline, and then reduces its expense. The server must receive both changes in this
 * order.
 */
export const reduceRefundedExpense: SyncAction = async (simulation) => {
  const { server, app, expectations } = simulation;
  const createdRecords = await createRefundedExpense(simulation);
  if (createdRecords) {
    const { expense, refund, wallet } = createdRecords;
    const { id, version: expectedVersion } = expense;
    const { update, archive } = app.providers.transactions;
    const [expectation, refundExpectation] = [expense, refund].map(
      (transaction) => expectations.get(getRecordName(transaction))!,
    );
    Object.assign(expectation!, { note: null, walletChanges: { [wallet]: null } });
    // The changes are made offline in a fixed order: note, archiving of the refund, amount. If the
    // amount of 1 arrived before the archiving, the expense would be smaller than its active
    // refund.
    server.goOffline();
    await trySave(() => update(id, { expectedVersion, note: 'smaller' }));
    refundExpectation!.isShown = null;
    await trySave(() => archive(refund.id, refund.version));
    refundExpectation!.isShown = false;
    await app.waitForRender();
    await trySave(() => update(id, { expectedVersion, amount: 1 }));
    server.goOnline();
    await sendUntil(app, () => !getPendingRecordNames(simulation).has(expense.title));
    // Both edits must survive: the note from the first update and the amount from the second,
    // which leaves the wallet only 1 lower.
    Object.assign(expectation!, { note: 'smaller', walletChanges: { [wallet]: -1 } });
  }
  simulateBadConnection(simulation);
};
