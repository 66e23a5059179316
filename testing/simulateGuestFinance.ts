import { getActiveCategories } from '@/src/ledger/activeCategories';
import { activeWallets } from '@/src/ledger/activeWallets';
import { applyGuestMutation } from '@/src/ledger/applyGuestMutation';
import { emptyGuestFinance, type GuestFinance } from '@/src/ledger/guestFinance';
import type { GuestMutation } from '@/src/ledger/guestMutation';
import type { Transaction } from '@/src/ledger/records';
import { checkEditedTransaction } from '@/src/sync/checkEditedTransaction';
import { createSeededRandom, createSeededUuid, pickRandomInteger, pickRandomItem } from './random';
import { aBill, aBudget, aCategory, anAccount, aSplit, aSubscription, aTransaction } from './records';

export interface GuestStep {
  before: GuestFinance;
  mutation: GuestMutation;
  /** The user's records after the change. If the change was rejected, this is the same object as `before`. */
  after: GuestFinance;
  error: unknown;
}

interface SimulationState {
  document: GuestFinance;
  random: () => number;
  now: Date;
}

const msPerDay = 24 * 60 * 60 * 1000;

/**
 * Simulates a user in device-only mode over a long time. Some of the changes are invalid. The same seed always gives
 * the same changes.
 */
export function* simulateGuestFinance(seed: number, changeCount: number): Generator<GuestStep> {
  const random = createSeededRandom(seed);
  let now = new Date('2025-01-01T08:00:00.000Z');
  let document = emptyGuestFinance();
  for (let changeIndex = 0; changeIndex < changeCount; changeIndex += 1) {
    now = new Date(now.getTime() + pickRandomInteger(random, 1, msPerDay / 2));
    const mutation = createRandomMutation({ document, random, now });
    const oldTransaction = document;
    let rejectionError: unknown = null;
    try {
      document = applyGuestMutation(oldTransaction, mutation, now);
    } catch (error) {
      rejectionError = error;
    }
    yield { before: oldTransaction, mutation, after: document, error: rejectionError };
  }
}

/** Returns the user's records at the end of a simulation. */
export function aSimulatedDocument(seed: number, changeCount: number): GuestFinance {
  let document = emptyGuestFinance();
  for (const { after } of simulateGuestFinance(seed, changeCount)) document = after;
  return document;
}

type GuestAction = (state: SimulationState) => GuestMutation | null;

function createRandomMutation(state: SimulationState): GuestMutation {
  for (;;) {
    const mutation = pickRandomItem(state.random, possibleActions)(state);
    if (mutation) return mutation;
  }
}

const buildRecordFields = ({ random, now }: SimulationState) => {
  const currentTime = now.toISOString();
  return { id: createSeededUuid(random), createdAt: currentTime, updatedAt: currentTime };
};

const updateRecord = <Item extends { version: number }>(
  item: Item,
  { now }: SimulationState,
  fields: Partial<Item>,
): Item => ({
  ...item,
  ...fields,
  version: item.version + 1,
  updatedAt: now.toISOString(),
});

/** Returns a random amount. Some amounts are invalid. */
const createRandomAmount = (random: () => number) =>
  random() < 0.03
    ? pickRandomItem(random, [0, -5, 1.5, 9_000_000_000_001])
    : pickRandomInteger(random, 1, 5_000_000);

const createRecentTime = ({ random, now }: SimulationState) =>
  new Date(now.getTime() - pickRandomInteger(random, 0, 60 * msPerDay)).toISOString();

const pickRandomOrNull = <Item>(random: () => number, list: Item[]): Item | null =>
  list.length > 0 ? pickRandomItem(random, list) : null;

const pickRandomId = (random: () => number, list: { id: string }[]) =>
  pickRandomOrNull(random, list)?.id ?? null;

const pickCategoryId = ({ document, random }: SimulationState) =>
  pickRandomId(random, getActiveCategories(document.categories));

const getPastMonth = (now: Date, monthsAgo: number) =>
  new Date(Date.UTC(now.getUTCFullYear(), now.getUTCMonth() - monthsAgo)).toISOString().slice(0, 7);

function buildTransaction(state: SimulationState, fields: Partial<Transaction> = {}): Transaction | null {
  const { document, random } = state;
  const accountId = pickRandomId(random, activeWallets(document.accounts));
  if (!accountId) return null;
  return aTransaction({
    ...buildRecordFields(state),
    kind: pickRandomItem(random, ['expense', 'expense', 'expense', 'income']),
    amount: createRandomAmount(random),
    accountId,
    categoryId: random() < 0.1 ? null : pickCategoryId(state),
    occurredAt: createRecentTime(state),
    ...fields,
  });
}

const createTransaction: GuestAction = (state) => {
  const value = buildTransaction(state);
  return value && { type: 'transaction.upsert', value };
};

/** Creates a transaction from a receipt. Sometimes the same receipt is used again. */
const createReceiptTransaction: GuestAction = (state) => {
  const repeatedId = pickRandomId(state.random, state.document.receiptCreateIds?.map((id) => ({ id })) ?? []);
  const earlierTransaction = state.document.transactions.find(({ id }) => id === repeatedId);
  const value =
    state.random() < 0.2 && repeatedId
      ? (earlierTransaction ?? buildTransaction(state, { id: repeatedId }))
      : buildTransaction(state);
  return value && { type: 'transaction.createOnce', value };
};

const createTransfer: GuestAction = (state) => {
  const { document, random } = state;
  const sourceWallet = pickRandomOrNull(random, activeWallets(document.accounts));
  const otherWallets = activeWallets(document.accounts).filter(
    ({ id, currencyCode }) => id !== sourceWallet?.id && currencyCode === sourceWallet?.currencyCode,
  );
  const destinationAccountId = pickRandomId(random, otherWallets);
  const value =
    sourceWallet &&
    destinationAccountId &&
    buildTransaction(state, {
      kind: 'transfer',
      accountId: sourceWallet.id,
      destinationAccountId,
      categoryId: null,
    });
  return value ? { type: 'transaction.upsert', value } : null;
};

const createRefund: GuestAction = (state) => {
  const { document, random } = state;
  const expense = pickRandomOrNull(
    random,
    document.transactions.filter(({ kind }) => kind === 'expense'),
  );
  if (!expense) return null;
  const refundedAmount = document.transactions
    .filter(({ refundOfTransactionId }) => refundOfTransactionId === expense.id)
    .reduce((sum, earlier) => sum + earlier.amount, 0);
  if (refundedAmount >= expense.amount) return null;
  const value = buildTransaction(state, {
    kind: 'refund',
    title: `Hoàn tiền: ${expense.title}`,
    amount: pickRandomInteger(random, 1, expense.amount - refundedAmount),
    accountId: expense.accountId,
    categoryId: expense.categoryId,
    refundOfTransactionId: expense.id,
  });
  return value && { type: 'transaction.upsert', value };
};

const editTransaction: GuestAction = (state) => {
  const { document, random } = state;
  const oldTransaction = pickRandomOrNull(random, document.transactions);
  if (!oldTransaction) return null;
  const changedFields = pickRandomItem<Partial<Transaction>>(random, [
    { title: 'Sửa lại' },
    { amount: createRandomAmount(random) },
    { categoryId: pickCategoryId(state) },
    { occurredAt: createRecentTime(state) },
  ]);
  const value = updateRecord(oldTransaction, state, changedFields);
  try {
    checkEditedTransaction(document, value);
  } catch {
    return null;
  }
  return { type: 'transaction.upsert', value };
};

const splitTransaction: GuestAction = (state) => {
  const { document, random } = state;
  const transaction = pickRandomOrNull(random, document.transactions);
  const categories = [pickCategoryId(state), pickCategoryId(state)] as const;
  if (!transaction || transaction.amount < 2 || !categories[0] || !categories[1]) return null;
  const firstAmount = pickRandomInteger(random, 1, transaction.amount - 1);
  const buildSplit = (categoryId: string, splitAmount: number) =>
    aSplit({ ...buildRecordFields(state), transactionId: transaction.id, categoryId, amount: splitAmount });
  const values = [
    buildSplit(categories[0], firstAmount),
    buildSplit(categories[1], transaction.amount - firstAmount),
  ];
  return { type: 'split.replace', transactionId: transaction.id, values: random() < 0.2 ? [] : values };
};

const reconcileWallet: GuestAction = (state) => {
  const { document, random, now } = state;
  const accountId = pickRandomId(random, activeWallets(document.accounts));
  if (!accountId) return null;
  const statementDate = now.toISOString().slice(0, 10);
  const selectedTransactions = document.transactions.filter(
    (transaction) => transaction.accountId === accountId && random() < 0.7,
  );
  return {
    type: 'reconcile.apply',
    id: createSeededUuid(random),
    accountId,
    statementDate,
    statementBalance: pickRandomInteger(random, -1_000_000, 100_000_000),
    selectedTransactionIds: selectedTransactions.map(({ id }) => id),
    reason: pickRandomItem(random, ['', 'lệch sổ', 'phí ngân hàng']),
    occurredAt: `${statementDate}T12:00:00.000Z`,
  };
};

const transferBudgetLimit: GuestAction = ({ document, random, now }) => {
  const sourceBudgetId = pickRandomId(random, document.budgets);
  const destinationBudgetId = pickRandomId(random, document.budgets);
  if (!sourceBudgetId || !destinationBudgetId) return null;
  const month = getPastMonth(now, pickRandomInteger(random, 0, 1));
  return {
    type: 'planning.transfer',
    month,
    sourceBudgetId,
    destinationBudgetId,
    amount: createRandomAmount(random),
  };
};

const closeMonth: GuestAction = ({ random, now }) => ({
  type: 'planning.close',
  value: {
    month: getPastMonth(now, pickRandomInteger(random, 0, 3)),
    closedAt: now.toISOString(),
    note: 'xong',
    rollover: random() < 0.5,
  },
});

/** Creates or changes a wallet, category, budget, bill or subscription. */
const saveRandomRecord: GuestAction = (state) => {
  const { document, random } = state;
  const categoryId = pickCategoryId(state);
  const walletId = pickRandomId(random, activeWallets(document.accounts));
  const wallet = pickRandomOrNull(random, activeWallets(document.accounts));
  const budget = pickRandomOrNull(random, document.budgets);
  const bill = pickRandomOrNull(random, document.bills);
  return pickRandomItem<() => GuestMutation | null>(random, [
    () => ({
      type: 'account.upsert',
      value: anAccount({
        ...buildRecordFields(state),
        openingBalance: pickRandomInteger(random, -1_000_000, 50_000_000),
      }),
    }),
    () =>
      wallet && {
        type: 'account.upsert',
        value: updateRecord(wallet, state, { currencyCode: random() < 0.1 ? 'USD' : 'VND' }),
      },
    () => ({ type: 'category.upsert', value: aCategory(buildRecordFields(state)) }),
    () =>
      categoryId
        ? { type: 'budget.upsert', value: aBudget({ ...buildRecordFields(state), categoryId }) }
        : null,
    () =>
      budget && {
        type: 'budget.upsert',
        value: updateRecord(budget, state, { defaultLimit: pickRandomInteger(random, 1, 9_000_000) }),
      },
    () => ({ type: 'bill.upsert', value: aBill(buildRecordFields(state)) }),
    () => bill && { type: 'bill.upsert', value: updateRecord(bill, state, { status: 'cancelled' }) },
    () => ({
      type: 'subscription.upsert',
      value: aSubscription({ ...buildRecordFields(state), walletId, categoryId }),
    }),
  ])();
};

const archiveRecord: GuestAction = ({ document, random }) => {
  const [type, list] = pickRandomItem(random, [
    ['transaction.archive', document.transactions],
    ['transaction.archive', document.transactions],
    ['account.archive', activeWallets(document.accounts)],
    ['category.archive', getActiveCategories(document.categories)],
    ['budget.archive', document.budgets],
    ['bill.archive', document.bills],
    ['subscription.archive', document.subscriptions],
  ] as const);
  const id = pickRandomId(random, [...list]);
  return id ? { type, id } : null;
};

const changeSettings: GuestAction = ({ document, random }) =>
  pickRandomItem<GuestMutation>(random, [
    { type: 'profile.replace', value: { ...document.profile, hideBalance: random() < 0.5 } },
    { type: 'planning.method', value: pickRandomItem(random, ['simple', 'envelope', 'zero_based', 'event']) },
  ]);

/** The possible actions. An action that is listed twice is chosen twice as often. */
const possibleActions: GuestAction[] = [
  ...Array<GuestAction>(10).fill(createTransaction),
  ...Array<GuestAction>(4).fill(createReceiptTransaction),
  ...Array<GuestAction>(4).fill(editTransaction),
  ...Array<GuestAction>(3).fill(saveRandomRecord),
  ...Array<GuestAction>(2).fill(createTransfer),
  ...Array<GuestAction>(2).fill(createRefund),
  ...Array<GuestAction>(2).fill(splitTransaction),
  ...Array<GuestAction>(2).fill(transferBudgetLimit),
  archiveRecord,
  archiveRecord,
  reconcileWallet,
  closeMonth,
  changeSettings,
];
