import assert from 'node:assert/strict';
import { liveCategories, nameOf } from './syncExpectations';
import {
  beOnTheRoad,
  done,
  haveGoodConnection,
  type Idea,
  inWork,
  type Life,
  record,
  sendUntil,
  someTime,
} from './syncSimulation';
import { expenses, spend } from './userActions';

/* What the server refuses, or would refuse in another order. */

const always = { times: Number.POSITIVE_INFINITY };

/** Of a category that was made without a connection, the name is taken by then. What was bought outlives it. */
export const useRefusedCategory: Idea = async (life) => {
  const { server, account, app, queue, beliefs } = life;
  // The name of another one that waits is free.
  if (
    queue
      .queueStore(account.id)
      .snapshot()
      ?.some(({ kind }) => kind === 'category.create')
  )
    return;
  server.cutOff();
  const name = await record(life, (name) => app.now.transactions.createCategory({ name, kind: 'expense' }));
  Object.assign(beliefs.get(name)!, { shown: null, times: 'at most 1' });
  await app.allDrawn();
  const category = liveCategories(app.now).find((held) => held.name === name);
  const title = await spend(life, undefined, category);
  const belief = title && beliefs.get(title);
  if (belief) {
    // Until it is sent without the category, the entry names one that is gone.
    belief.shown = null;
    haveGoodConnection(life);
    server.misbehave({ on: 'POST /v1/categories', trouble: 409, ...always });
    const findRefused = async () =>
      (await queue.listMutationConflicts(account.id)).find(
        ({ payload }) => (payload.request as { name?: string } | undefined)?.name === name,
      );
    await sendUntil(app, findRefused);
    await queue.removeMutationConflict((await findRefused())!.id, account.id);
    await sendUntil(app, () => !inWork(life).has(title));
    belief.shown = true;
  }
  beOnTheRoad(life);
};

/** An expense, and what came back of it: all but one. The server knows of both. */
async function spendAndGetBack(life: Life) {
  const { app, beliefs } = life;
  haveGoodConnection(life);
  const title = await spend(life);
  await app.allDrawn();
  const expense = () => expenses(life).find((entry) => entry.title === title);
  if (!title || !expense()) return null;
  const request = { amount: expense()!.amount - 1, occurredAt: someTime(life.random) };
  const [wallet] = Object.keys(beliefs.get(title)!.moves) as [string];
  const note = await record(
    life,
    (note) => app.now.transactions.createRefund(expense()!.id, { note, ...request }),
    { note: null, moves: { [wallet]: request.amount } },
  );
  await sendUntil(app, () => ![title, note].some((name) => inWork(life).has(name)));
  await app.allDrawn();
  const refund = app.now.transactions.transactions.find((entry) => nameOf(entry) === note);
  return refund ? { expense: expense()!, refund, wallet } : null;
}

/** An expense of which something came back is deleted, and the server won't have that. Both stay, or both go. */
export const deleteRefunded: Idea = async (life) => {
  const { server, account, app, beliefs, random } = life;
  const bought = await spendAndGetBack(life);
  if (bought) {
    const { expense, refund } = bought;
    const names = [expense, refund].map(nameOf);
    for (const name of names) {
      Object.assign(beliefs.get(name)!, { shown: null, note: null, touchedElsewhere: true });
    }
    server.misbehave({ on: `DELETE /v1/transactions/${expense.id}`, trouble: 409, ...always });
    if (random() < 0.5) server.cutOff();
    await done(() => app.now.transactions.archive(expense.id, expense.version));
    server.bringBack();
    await sendUntil(app, () => !names.some((name) => inWork(life).has(name)));
    const left = server
      .stored('transactions', account)
      .flatMap((entry) => (names.includes(nameOf(entry)) && !entry.deletedAt ? nameOf(entry) : []));
    assert.notEqual(left.length, 1, `Of ${names} only ${left} is left`);
  }
  beOnTheRoad(life);
};

/** Without a connection, what came back of an expense is taken out, and the expense made smaller: one makes way for the other. */
export const makeSmaller: Idea = async (life) => {
  const { server, app, beliefs } = life;
  const bought = await spendAndGetBack(life);
  if (bought) {
    const { expense, refund, wallet } = bought;
    const { id, version: expectedVersion } = expense;
    const { update, archive } = app.now.transactions;
    const [belief, returned] = [expense, refund].map((entry) => beliefs.get(nameOf(entry))!);
    Object.assign(belief!, { note: null, moves: { [wallet]: null } });
    server.cutOff();
    await done(() => update(id, { expectedVersion, note: 'smaller' }));
    returned!.shown = null;
    await done(() => archive(refund.id, refund.version));
    returned!.shown = false;
    await app.allDrawn();
    await done(() => update(id, { expectedVersion, amount: 1 }));
    server.bringBack();
    await sendUntil(app, () => !inWork(life).has(expense.title));
    Object.assign(belief!, { note: 'smaller', moves: { [wallet]: -1 } });
  }
  beOnTheRoad(life);
};
