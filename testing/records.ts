/*
 * Builds ledger, keepsake and receipt records for tests from defaults that a caller can override
 * field by field. The small builders spread the given fields last, so an override wins over a
 * default. Their ids come from one shared counter, except for profiles, whose default id is fixed.
 * The generator at the end combines several builders into the finances of one user, with two
 * wallets and a series of dated transactions. It replaces the counted ids with seeded ones and
 * takes its random values from a single generator, so adding or moving a draw changes the data
 * that a seed produces.
 */
import type { Keepsake, KeepsakeInput } from '@/src/keepsakes/keepsake';
import { emptyGuestFinance, type GuestFinance } from '@/src/ledger/guestFinance';
import type {
  Account,
  Bill,
  Budget,
  Category,
  Profile,
  Subscription,
  Transaction,
  TransactionSplit,
} from '@/src/ledger/records';
import type { CloudReceipt } from '@/src/session/apiReplies';
import { createSeededRandom, createSeededUuid, pickRandomInteger, pickRandomItem } from './random';

/* Functions that create records for tests. Each test sets only the fields that it needs. */

const defaultTime = '2026-03-02T05:00:00.000Z';
/**
 * These are spread after the defaults and before the caller's fields, so a test can still override
 * one of them, for example deletedAt for a deleted record.
 */
const versionFields = { version: 1, createdAt: defaultTime, updatedAt: defaultTime, deletedAt: null };

/**
 * The kinds of record share this count, so a number depends on what was created before: after
 * wallet-1, the next transaction is transaction-2. Tests should use the id of the returned record,
 * not a literal.
 */
let idCount = 0;
const createId = (record: string) => `${record}-${++idCount}`;

export function anAccount(fields: Partial<Account> = {}): Account {
  // A key that is passed with the value undefined also replaces its default, because the spread
  // copies it.
  return {
    id: createId('wallet'),
    name: 'Ví tiền mặt',
    kind: 'cash',
    currencyCode: 'VND',
    openingBalance: 0,
    archived: false,
    ...versionFields,
    ...fields,
  };
}

/** Returns a transaction. By default, it is an expense. */
export function aTransaction(fields: Partial<Transaction> = {}): Transaction {
  // The default account id has no number, so it never equals an id from createId. A test that
  // links a transaction to an account must pass that account's id.
  return {
    id: createId('transaction'),
    title: 'Phở bò',
    amount: 50_000,
    kind: 'expense',
    accountId: 'wallet',
    destinationAccountId: null,
    categoryId: null,
    occurredAt: defaultTime,
    note: '',
    refundOfTransactionId: null,
    ...versionFields,
    ...fields,
  };
}

export function aSplit(fields: Partial<TransactionSplit> = {}): TransactionSplit {
  return {
    id: createId('split'),
    transactionId: 'transaction',
    categoryId: 'guest-cat-food',
    amount: 10_000,
    ...versionFields,
    ...fields,
  };
}

export function aCategory(fields: Partial<Category> = {}): Category {
  return {
    id: createId('category'),
    name: 'Cà phê',
    kind: 'expense',
    color: '#8C6A7D',
    icon: 'food',
    custom: true,
    ...versionFields,
    ...fields,
  };
}

export function aBudget(fields: Partial<Budget> = {}): Budget {
  return {
    id: createId('budget'),
    categoryId: 'guest-cat-food',
    name: 'Ăn uống',
    defaultLimit: 3_000_000,
    alertPercent: 80,
    active: true,
    ...versionFields,
    ...fields,
  };
}

export function aBill(fields: Partial<Bill> = {}): Bill {
  return {
    id: createId('bill'),
    title: 'Tiền điện',
    amount: 450_000,
    dueAt: '2026-03-20T05:00:00.000Z',
    status: 'pending',
    paidTransactionId: null,
    ...versionFields,
    ...fields,
  };
}

export function aSubscription(fields: Partial<Subscription> = {}): Subscription {
  return {
    id: createId('subscription'),
    walletId: null,
    categoryId: null,
    title: 'Nghe nhạc',
    amount: 59_000,
    cadence: 'monthly',
    nextDueAt: '2026-03-15T05:00:00.000Z',
    cycleMonths: 1,
    active: true,
    note: '',
    alertDays: 3,
    ...versionFields,
    ...fields,
  };
}

/** Returns a keepsake, which is a purchased item with its warranty. */
export function aKeepsake(fields: Partial<Keepsake> = {}): Keepsake {
  return {
    id: createId('keepsake'),
    userId: 'lan',
    title: 'Điện thoại',
    amount: 9_000_000,
    date: defaultTime,
    note: '',
    photoUri: null,
    category: 'Công nghệ',
    warrantyUntil: null,
    returnUntil: null,
    mediaPath: null,
    ...fields,
  };
}

/** Returns a keepsake that has not been saved yet. */
export const aNewKeepsake = (fields: Partial<KeepsakeInput> = {}): KeepsakeInput => ({
  ...aKeepsake(),
  id: undefined,
  ...fields,
});

export function aProfile(fields: Partial<Profile> = {}): Profile {
  // The id is constant, so two profiles share it unless a test passes another one.
  return { ...emptyGuestFinance().profile, id: 'b0f7c1de-5c55-4a7e-9a57-6a1f0b6f2d11', ...fields };
}

export function aCloudReceipt(fields: Partial<CloudReceipt> = {}): CloudReceipt {
  // The line item agrees with the detected total: 2 × 45,000 = 90,000. Overriding only one of them
  // creates a mismatch.
  return {
    id: createId('receipt'),
    version: 1,
    transactionId: null,
    storagePath: null,
    merchant: 'PHỞ THÌN',
    detectedTotal: 90_000,
    purchasedAt: null,
    createdAt: defaultTime,
    status: 'confirmed',
    reviewRequired: false,
    confidence: null,
    ocrProvider: null,
    rawText: null,
    lineItems: [{ id: 'i', name: 'Phở tái', quantity: 2, unitPrice: 45_000, total: 90_000, confidence: 0.9 }],
    ...fields,
  };
}

/**
 * The limits are in thousands. The generator multiplies the drawn number by 1,000, so 35 to 90
 * becomes 35,000 to 90,000.
 */
const expensePatterns = [
  { title: 'Phở bò', category: 'guest-cat-food', low: 35, high: 90 },
  { title: 'Cà phê sữa đá', category: 'guest-cat-food', low: 18, high: 55 },
  { title: 'Cơm tấm trưa', category: 'guest-cat-food', low: 30, high: 70 },
  { title: 'Đi chợ cuối tuần', category: 'guest-cat-groceries', low: 80, high: 650 },
  { title: 'Đổ xăng', category: 'guest-cat-transport', low: 50, high: 120 },
  { title: 'Xe ôm công nghệ', category: 'guest-cat-transport', low: 15, high: 140 },
  { title: 'Tiền điện', category: 'guest-cat-bills', low: 300, high: 1_200 },
  { title: 'Áo thun', category: 'guest-cat-shopping', low: 120, high: 600 },
  { title: 'Vé xem phim', category: 'guest-cat-leisure', low: 75, high: 220 },
  { title: 'Nhà thuốc', category: 'guest-cat-health', low: 20, high: 400 },
] as const;

const sampleNotes = ['', '', '', 'với Lan và Minh', 'trả tiền mặt', 'gần công ty, có hóa đơn'];

/** Returns realistic records for a user. The newest transactions are shortly before `until`. */
export function aFinanceDocument({
  transactions = 300,
  months = 12,
  seed = 1,
  until = new Date('2026-03-31T12:00:00.000Z'),
} = {}): GuestFinance {
  const random = createSeededRandom(seed);
  const cashWallet = anAccount({ id: createSeededUuid(random), openingBalance: 2_000_000 });
  const bankWallet = anAccount({
    id: createSeededUuid(random),
    name: 'Ngân hàng',
    kind: 'bank',
    openingBalance: 25_000_000,
  });
  // Copies the date, because setUTCMonth changes it in place and the caller's value must stay
  // intact. A day that the target month lacks rolls over: one month before 31 March 2026 becomes 3
  // March.
  const startDate = new Date(until);
  startDate.setUTCMonth(startDate.getUTCMonth() - months);
  // Divides the period into equal slots, one per transaction. With the defaults, 365 days and 300
  // transactions give slots of 29.2 hours. The minimum of 1 avoids a division by zero if no
  // transactions are requested.
  const intervalMs = (until.getTime() - startDate.getTime()) / Math.max(1, transactions);

  const createTransaction = (index: number): Transaction => {
    // The random fraction moves the time only within its own slot, so index 2 falls between two
    // and three slots after the start. This keeps the list in ascending order of time.
    const occurredAt = new Date(
      startDate.getTime() + Math.floor((index + random()) * intervalMs),
    ).toISOString();
    const commonFields = {
      id: createSeededUuid(random),
      occurredAt,
      createdAt: occurredAt,
      updatedAt: occurredAt,
      note: pickRandomItem(random, sampleNotes),
    };
    // One draw selects the kind: below 0.03 a salary, from there to below 0.06 a withdrawal,
    // otherwise an expense. For 300 transactions, that is about 9 salaries and 9 withdrawals.
    const randomNumber = random();
    if (randomNumber < 0.03) {
      return aTransaction({
        ...commonFields,
        kind: 'income',
        title: 'Lương',
        amount: pickRandomInteger(random, 8_000, 30_000) * 1_000,
        accountId: bankWallet.id,
        categoryId: 'guest-cat-salary',
      });
    }
    if (randomNumber < 0.06) {
      // Moves 500,000 to 3,000,000 from the bank to the cash wallet. The category stays null, as
      // in the defaults.
      return aTransaction({
        ...commonFields,
        kind: 'transfer',
        title: 'Rút tiền',
        amount: pickRandomInteger(random, 5, 30) * 100_000,
        accountId: bankWallet.id,
        destinationAccountId: cashWallet.id,
      });
    }
    const expensePattern = pickRandomItem(random, expensePatterns);
    return aTransaction({
      ...commonFields,
      title: expensePattern.title,
      amount: pickRandomInteger(random, expensePattern.low, expensePattern.high) * 1_000,
      accountId: pickRandomItem(random, [cashWallet.id, bankWallet.id]),
      categoryId: expensePattern.category,
    });
  };

  // The budgets, the bill and the subscription draw their ids after the transactions, so another
  // transaction count changes these ids too. The wallet ids are drawn first and depend only on the
  // seed.
  return {
    ...emptyGuestFinance(),
    accounts: [cashWallet, bankWallet],
    transactions: Array.from({ length: transactions }, (_, index) => createTransaction(index)),
    budgets: Object.entries({ food: 'Ăn uống', groceries: 'Đi chợ', shopping: 'Mua sắm' }).map(
      ([key, name]) => aBudget({ id: createSeededUuid(random), categoryId: `guest-cat-${key}`, name }),
    ),
    bills: [aBill({ id: createSeededUuid(random) })],
    subscriptions: [aSubscription({ id: createSeededUuid(random), walletId: bankWallet.id })],
  };
}
