import { activeCategories } from '@/src/ledger/activeCategories';
import { activeWallets } from '@/src/ledger/activeWallets';
import { applyGuestMutation } from '@/src/ledger/applyGuestMutation';
import { emptyGuestFinance, type GuestFinance } from '@/src/ledger/guestFinance';
import type { GuestMutation } from '@/src/ledger/guestMutation';
import type { Transaction } from '@/src/ledger/records';
import { checkEditedTransaction } from '@/src/sync/checkEditedTransaction';
import { between, pick, seededRandom, uuidFrom } from './random';
import { aBill, aBudget, aCategory, anAccount, aSplit, aSubscription, aTransaction } from './records';

export interface GuestStep {
  before: GuestFinance;
  mutation: GuestMutation;
  /** The same as `before` when the rules refused the change. */
  after: GuestFinance;
  refusal: unknown;
}

interface Moment {
  document: GuestFinance;
  random: () => number;
  now: Date;
}

const day = 24 * 60 * 60 * 1000;

/**
 * Somebody who does everything that device-only mode lets a person do, sensible or not, over some years: the same seed
 * gives the same life. Changes are made as the screens and containers make them.
 */
export function* playGuestFinance(seed: number, changes: number): Generator<GuestStep> {
  const random = seededRandom(seed);
  let now = new Date('2025-01-01T08:00:00.000Z');
  let document = emptyGuestFinance();
  for (let count = 0; count < changes; count += 1) {
    now = new Date(now.getTime() + between(random, 1, day / 2));
    const mutation = nextMutation({ document, random, now });
    const before = document;
    let refusal: unknown = null;
    try {
      document = applyGuestMutation(before, mutation, now);
    } catch (error) {
      refusal = error;
    }
    yield { before, mutation, after: document, refusal };
  }
}

/** The document that such a life leaves behind. */
export function aPlayedDocument(seed: number, changes: number): GuestFinance {
  let document = emptyGuestFinance();
  for (const { after } of playGuestFinance(seed, changes)) document = after;
  return document;
}

type Idea = (moment: Moment) => GuestMutation | null;

function nextMutation(moment: Moment): GuestMutation {
  for (;;) {
    const mutation = pick(moment.random, ideas)(moment);
    if (mutation) return mutation;
  }
}

const made = ({ random, now }: Moment) => {
  const at = now.toISOString();
  return { id: uuidFrom(random), createdAt: at, updatedAt: at };
};

const changed = <Item extends { version: number }>(
  item: Item,
  { now }: Moment,
  fields: Partial<Item>,
): Item => ({
  ...item,
  ...fields,
  version: item.version + 1,
  updatedAt: now.toISOString(),
});

/** Now and then something that no screen lets through. */
const amount = (random: () => number) =>
  random() < 0.03 ? pick(random, [0, -5, 1.5, 9_000_000_000_001]) : between(random, 1, 5_000_000);

const recently = ({ random, now }: Moment) =>
  new Date(now.getTime() - between(random, 0, 60 * day)).toISOString();

const anyOf = <Item>(random: () => number, list: Item[]): Item | null =>
  list.length > 0 ? pick(random, list) : null;

const idOf = (random: () => number, list: { id: string }[]) => anyOf(random, list)?.id ?? null;

const aCategoryId = ({ document, random }: Moment) => idOf(random, activeCategories(document.categories));

const monthsAgo = (now: Date, months: number) =>
  new Date(Date.UTC(now.getUTCFullYear(), now.getUTCMonth() - months)).toISOString().slice(0, 7);

function entry(moment: Moment, fields: Partial<Transaction> = {}): Transaction | null {
  const { document, random } = moment;
  const accountId = idOf(random, activeWallets(document.accounts));
  if (!accountId) return null;
  return aTransaction({
    ...made(moment),
    kind: pick(random, ['expense', 'expense', 'expense', 'income']),
    amount: amount(random),
    accountId,
    categoryId: random() < 0.1 ? null : aCategoryId(moment),
    occurredAt: recently(moment),
    ...fields,
  });
}

const writeDown: Idea = (moment) => {
  const value = entry(moment);
  return value && { type: 'transaction.upsert', value };
};

/** A receipt's transaction, sometimes saved a second time. */
const saveReceipt: Idea = (moment) => {
  const again = idOf(moment.random, moment.document.receiptCreateIds?.map((id) => ({ id })) ?? []);
  const saved = moment.document.transactions.find(({ id }) => id === again);
  const value = moment.random() < 0.2 && again ? (saved ?? entry(moment, { id: again })) : entry(moment);
  return value && { type: 'transaction.createOnce', value };
};

const transfer: Idea = (moment) => {
  const { document, random } = moment;
  const source = anyOf(random, activeWallets(document.accounts));
  const others = activeWallets(document.accounts).filter(
    ({ id, currencyCode }) => id !== source?.id && currencyCode === source?.currencyCode,
  );
  const destinationAccountId = idOf(random, others);
  const value =
    source &&
    destinationAccountId &&
    entry(moment, { kind: 'transfer', accountId: source.id, destinationAccountId, categoryId: null });
  return value ? { type: 'transaction.upsert', value } : null;
};

const refund: Idea = (moment) => {
  const { document, random } = moment;
  const expense = anyOf(
    random,
    document.transactions.filter(({ kind }) => kind === 'expense'),
  );
  if (!expense) return null;
  const refunded = document.transactions
    .filter(({ refundOfTransactionId }) => refundOfTransactionId === expense.id)
    .reduce((sum, earlier) => sum + earlier.amount, 0);
  if (refunded >= expense.amount) return null;
  const value = entry(moment, {
    kind: 'refund',
    title: `Hoàn tiền: ${expense.title}`,
    amount: between(random, 1, expense.amount - refunded),
    accountId: expense.accountId,
    categoryId: expense.categoryId,
    refundOfTransactionId: expense.id,
  });
  return value && { type: 'transaction.upsert', value };
};

const correct: Idea = (moment) => {
  const { document, random } = moment;
  const old = anyOf(random, document.transactions);
  if (!old) return null;
  const fields = pick<Partial<Transaction>>(random, [
    { title: 'Sửa lại' },
    { amount: amount(random) },
    { categoryId: aCategoryId(moment) },
    { occurredAt: recently(moment) },
  ]);
  const value = changed(old, moment, fields);
  try {
    checkEditedTransaction(document, value);
  } catch {
    return null;
  }
  return { type: 'transaction.upsert', value };
};

const split: Idea = (moment) => {
  const { document, random } = moment;
  const whole = anyOf(random, document.transactions);
  const categories = [aCategoryId(moment), aCategoryId(moment)] as const;
  if (!whole || whole.amount < 2 || !categories[0] || !categories[1]) return null;
  const first = between(random, 1, whole.amount - 1);
  const share = (categoryId: string, part: number) =>
    aSplit({ ...made(moment), transactionId: whole.id, categoryId, amount: part });
  const values = [share(categories[0], first), share(categories[1], whole.amount - first)];
  return { type: 'split.replace', transactionId: whole.id, values: random() < 0.2 ? [] : values };
};

const reconcile: Idea = (moment) => {
  const { document, random, now } = moment;
  const accountId = idOf(random, activeWallets(document.accounts));
  if (!accountId) return null;
  const statementDate = now.toISOString().slice(0, 10);
  const ticked = document.transactions.filter(
    (transaction) => transaction.accountId === accountId && random() < 0.7,
  );
  return {
    type: 'reconcile.apply',
    id: uuidFrom(random),
    accountId,
    statementDate,
    statementBalance: between(random, -1_000_000, 100_000_000),
    selectedTransactionIds: ticked.map(({ id }) => id),
    reason: pick(random, ['', 'lệch sổ', 'phí ngân hàng']),
    occurredAt: `${statementDate}T12:00:00.000Z`,
  };
};

const moveLimit: Idea = ({ document, random, now }) => {
  const sourceBudgetId = idOf(random, document.budgets);
  const destinationBudgetId = idOf(random, document.budgets);
  if (!sourceBudgetId || !destinationBudgetId) return null;
  const month = monthsAgo(now, between(random, 0, 1));
  return { type: 'planning.transfer', month, sourceBudgetId, destinationBudgetId, amount: amount(random) };
};

const close: Idea = ({ random, now }) => ({
  type: 'planning.close',
  value: {
    month: monthsAgo(now, between(random, 0, 3)),
    closedAt: now.toISOString(),
    note: 'xong',
    rollover: random() < 0.5,
  },
});

/** Makes, changes or removes a record of one of the plain lists. */
const keepRecord: Idea = (moment) => {
  const { document, random } = moment;
  const categoryId = aCategoryId(moment);
  const walletId = idOf(random, activeWallets(document.accounts));
  const account = anyOf(random, activeWallets(document.accounts));
  const budget = anyOf(random, document.budgets);
  const bill = anyOf(random, document.bills);
  return pick<() => GuestMutation | null>(random, [
    () => ({
      type: 'account.upsert',
      value: anAccount({ ...made(moment), openingBalance: between(random, -1_000_000, 50_000_000) }),
    }),
    () =>
      account && {
        type: 'account.upsert',
        value: changed(account, moment, { currencyCode: random() < 0.1 ? 'USD' : 'VND' }),
      },
    () => ({ type: 'category.upsert', value: aCategory(made(moment)) }),
    () => (categoryId ? { type: 'budget.upsert', value: aBudget({ ...made(moment), categoryId }) } : null),
    () =>
      budget && {
        type: 'budget.upsert',
        value: changed(budget, moment, { defaultLimit: between(random, 1, 9_000_000) }),
      },
    () => ({ type: 'bill.upsert', value: aBill(made(moment)) }),
    () => bill && { type: 'bill.upsert', value: changed(bill, moment, { status: 'cancelled' }) },
    () => ({ type: 'subscription.upsert', value: aSubscription({ ...made(moment), walletId, categoryId }) }),
  ])();
};

const remove: Idea = ({ document, random }) => {
  const [type, list] = pick(random, [
    ['transaction.archive', document.transactions],
    ['transaction.archive', document.transactions],
    ['account.archive', activeWallets(document.accounts)],
    ['category.archive', activeCategories(document.categories)],
    ['budget.archive', document.budgets],
    ['bill.archive', document.bills],
    ['subscription.archive', document.subscriptions],
  ] as const);
  const id = idOf(random, [...list]);
  return id ? { type, id } : null;
};

const settings: Idea = ({ document, random }) =>
  pick<GuestMutation>(random, [
    { type: 'profile.replace', value: { ...document.profile, hideBalance: random() < 0.5 } },
    { type: 'planning.method', value: pick(random, ['simple', 'envelope', 'zero_based', 'event']) },
  ]);

/** As often as it stands here. */
const ideas: Idea[] = [
  ...Array<Idea>(10).fill(writeDown),
  ...Array<Idea>(4).fill(saveReceipt),
  ...Array<Idea>(4).fill(correct),
  ...Array<Idea>(3).fill(keepRecord),
  ...Array<Idea>(2).fill(transfer),
  ...Array<Idea>(2).fill(refund),
  ...Array<Idea>(2).fill(split),
  ...Array<Idea>(2).fill(moveLimit),
  remove,
  remove,
  reconcile,
  close,
  settings,
];
