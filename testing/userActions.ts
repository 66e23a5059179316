import { activeWallets } from '@/src/ledger/activeWallets';
import { getRefunds } from '@/src/ledger/refunds';
import { pickRandomInteger } from './random';
import { getRecordName, getUndeletedCategories, type Named } from './syncExpectations';
import {
  createRandomTime,
  createRecord,
  getNextName,
  pickRecord,
  type SyncAction,
  type SyncSimulation,
  sortByName,
  trySave,
} from './syncSimulation';

export const createWallet: SyncAction = (simulation) => {
  const openingBalance = pickRandomInteger(simulation.random, -900_000, 900_000);
  const name = getNextName(simulation);
  const walletFields = { name, kind: 'cash', currencyCode: 'VND', openingBalance } as const;
  return createRecord(simulation, () => simulation.app.providers.accounts.create(walletFields), {
    walletChanges: { [name]: openingBalance },
  });
};

export const createCategory: SyncAction = (simulation) =>
  createRecord(simulation, (name) =>
    simulation.app.providers.transactions.createCategory({ name, kind: 'expense' }),
  );

export const createBudget: SyncAction = async (simulation) => {
  const { budgets } = simulation.app.providers;
  const usedCategoryIds = new Set(budgets.budgets.map(({ categoryId }) => categoryId));
  const category = pickRecord(
    simulation,
    getUndeletedCategories(simulation.app.providers).filter(({ id }) => !usedCategoryIds.has(id)),
  );
  if (!category) return;
  const limitFields = { defaultLimit: 100_000, alertPercent: 80 };
  await createRecord(simulation, (name) => budgets.create({ categoryId: category.id, name, ...limitFields }));
};

/** Creates an expense with a random amount. Returns its name, or null if the user has no wallet. */
export async function createRandomExpense(
  simulation: SyncSimulation,
  wallet = pickRecord(simulation, activeWallets(simulation.app.providers.accounts.accounts)),
  category = pickRecord(simulation, getUndeletedCategories(simulation.app.providers)),
): Promise<string | null> {
  if (!wallet) return null;
  const { app, random } = simulation;
  const amount = pickRandomInteger(random, 2, 900_000);
  const walletAndCategory = { accountId: wallet.id, categoryId: category?.id ?? null };
  const expenseFields = {
    amount,
    kind: 'expense',
    occurredAt: createRandomTime(random),
    ...walletAndCategory,
  } as const;
  return createRecord(simulation, (title) => app.providers.transactions.create({ title, ...expenseFields }), {
    walletChanges: { [wallet.name]: -amount },
  });
}

export const createExpense: SyncAction = async (simulation) => void (await createRandomExpense(simulation));

export const getExpenses = ({ app }: SyncSimulation) =>
  app.providers.transactions.transactions.filter(({ kind }) => kind === 'expense');

type SavedRecord = { id: string; version: number };

async function changeNote(
  { random, expectations }: SyncSimulation,
  record: (SavedRecord & { title: string }) | null,
  update: (id: string, request: { expectedVersion: number; note: string }) => Promise<unknown>,
) {
  // Skips transactions that only correct a wallet balance.
  const expectation = record && expectations.get(record.title);
  if (!record || !expectation) return;
  const note = `${pickRandomInteger(random, 1, 1_000_000)}`;
  const previousNote = expectation.note;
  expectation.note = null;
  const updateRequest = { expectedVersion: record.version, note };
  expectation.note = (await trySave(() => update(record.id, updateRequest))) ? note : previousNote;
}

export const editExpenseNote: SyncAction = (simulation) =>
  changeNote(
    simulation,
    pickRecord(simulation, getExpenses(simulation)),
    simulation.app.providers.transactions.update,
  );

export const editSubscriptionNote: SyncAction = (simulation) => {
  const { subscriptions, update } = simulation.app.providers.subscriptions;
  return changeNote(simulation, pickRecord(simulation, subscriptions), update);
};

export const payBill: SyncAction = async (simulation) => {
  const { bills, update } = simulation.app.providers.bills;
  const bill = pickRecord(simulation, bills);
  if (!bill) return;
  const { id, version: expectedVersion, title, amount, dueAt } = bill;
  await trySave(() => update(id, { expectedVersion, title, amount, dueAt, status: 'paid' }));
};

async function archiveRecord<Item extends Named & SavedRecord>(
  simulation: SyncSimulation,
  records: Item[],
  archive: (id: string, expectedVersion: number) => Promise<unknown>,
  getRecordsArchivedWith: (record: Item) => Named[] = () => [],
) {
  const record = pickRecord(simulation, records);
  const expectation = record && simulation.expectations.get(getRecordName(record));
  if (!record || !expectation) return;
  const otherExpectations = getRecordsArchivedWith(record).flatMap(
    (other) => simulation.expectations.get(getRecordName(other)) ?? [],
  );
  const previousExpectation = { ...expectation };
  for (const affectedExpectation of [expectation, ...otherExpectations])
    Object.assign(affectedExpectation, { isShown: null, note: null });
  const isArchived = await trySave(() => archive(record.id, record.version));
  if (isArchived)
    for (const affectedExpectation of [expectation, ...otherExpectations])
      affectedExpectation.isShown = false;
  else Object.assign(expectation, previousExpectation);
}

export const archiveTransaction: SyncAction = (simulation) => {
  const { transactions, archive } = simulation.app.providers.transactions;
  return archiveRecord(simulation, transactions, archive, ({ id }) => getRefunds(id, transactions));
};

export const archivePlanningRecords: SyncAction = async (simulation) => {
  const { bills, subscriptions, budgets } = simulation.app.providers;
  await archiveRecord(simulation, bills.bills, bills.archive);
  await archiveRecord(simulation, subscriptions.subscriptions, subscriptions.archive);
  await archiveRecord(simulation, budgets.budgets, budgets.archive);
};

export const archiveWallet: SyncAction = async (simulation) => {
  const { accounts, archive } = simulation.app.providers.accounts;
  const wallets = activeWallets(accounts);
  if (wallets.length > 1) await archiveRecord(simulation, wallets, archive);
};

export const createTransfer: SyncAction = async (simulation) => {
  const { app, random } = simulation;
  const [sourceWallet, destinationWallet] = [
    pickRecord(simulation, activeWallets(app.providers.accounts.accounts)),
    pickRecord(simulation, activeWallets(app.providers.accounts.accounts)),
  ];
  if (!sourceWallet || !destinationWallet || sourceWallet === destinationWallet) return;
  const walletIds = { sourceAccountId: sourceWallet.id, destinationAccountId: destinationWallet.id };
  const amount = pickRandomInteger(random, 1, 900_000);
  const request = { amount, occurredAt: createRandomTime(random), ...walletIds };
  await createRecord(
    simulation,
    (title) => app.providers.transactions.createTransfer({ title, ...request }),
    {
      walletChanges: { [sourceWallet.name]: -amount, [destinationWallet.name]: amount },
    },
  );
};

export const createRefund: SyncAction = async (simulation) => {
  const expense = pickRecord(simulation, getExpenses(simulation));
  const wallet = simulation.app.providers.accounts.accounts.find(({ id }) => id === expense?.accountId);
  if (!expense || !wallet) return;
  const request = { amount: 1, occurredAt: createRandomTime(simulation.random) };
  const createWithNote = (note: string) =>
    simulation.app.providers.transactions.createRefund(expense.id, { note, ...request });
  await createRecord(simulation, createWithNote, { note: null, walletChanges: { [wallet.name]: 1 } });
};

export const splitExpense: SyncAction = async (simulation) => {
  const { app } = simulation;
  const expense = pickRecord(
    simulation,
    getExpenses(simulation).filter(({ amount }) => amount > 1),
  );
  const category = pickRecord(simulation, getUndeletedCategories(app.providers));
  if (!expense || !category) return;
  const splits = [
    { categoryId: category.id, amount: 1 },
    { categoryId: category.id, amount: expense.amount - 1 },
  ];
  const request = { expectedVersion: expense.version, splits };
  await trySave(() => app.providers.transactions.setSplits(expense.id, request));
};

/** Changes the category of several expenses, one after another. */
export const categorizeExpenses: SyncAction = async (simulation) => {
  const { app, random } = simulation;
  const category = pickRecord(simulation, getUndeletedCategories(app.providers));
  const chosenExpenses = sortByName(getExpenses(simulation)).filter(() => random() < 0.3);
  if (!category) return;
  const { runBulkAction } = await import('@/src/transactions/bulk/runBulkAction');
  const versionById = new Map(chosenExpenses.map(({ id, version }) => [id, version]));
  await runBulkAction([...versionById.keys()], (id) =>
    app.providers.transactions.update(id, { expectedVersion: versionById.get(id)!, categoryId: category.id }),
  );
};

export const createBill: SyncAction = (simulation) =>
  createRecord(simulation, (title) =>
    simulation.app.providers.bills.create({
      title,
      amount: 70_000,
      dueAt: createRandomTime(simulation.random),
    }),
  );

export const createSubscription: SyncAction = async (simulation) => {
  const wallet = pickRecord(simulation, activeWallets(simulation.app.providers.accounts.accounts));
  const subscriptionFields = { cadence: 'monthly', cycleMonths: 1, alertDays: 3, note: '' } as const;
  const request = {
    amount: 59_000,
    nextDueAt: createRandomTime(simulation.random),
    walletId: wallet?.id ?? null,
    ...subscriptionFields,
  };
  await createRecord(simulation, (title) =>
    simulation.app.providers.subscriptions.create({ title, ...request }),
  );
};
