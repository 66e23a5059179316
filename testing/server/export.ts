import { isFinancePayload } from '@/src/backup/account/isFinancePayload';
import {
  countRecords,
  type FinanceExport,
  type FinanceExportData,
  type LegacyEntry,
} from '@/src/ledger/financeExport';
import { createPlanningPeriodKey, defaultGuestCategories } from '@/src/ledger/guestFinance';
import type { Transaction } from '@/src/ledger/records';
import { getPlan } from './planning';
import { addRecord, getOwnRecords, getUndeletedRecords } from './records';
import { RequestError, type Routes, type ServerCall } from './routing';
import type { FinanceTable } from './tables';

/** Returns a number that changes whenever the user changes a record. */
const getRevision = (call: ServerCall) =>
  financeTables.reduce(
    (sum, table) => sum + getOwnRecords(call, table).reduce((tableSum, { version }) => tableSum + version, 0),
    0,
  );

const financeTables: FinanceTable[] = [
  'wallets',
  'categories',
  'transactions',
  'transaction_splits',
  'budgets',
  'bills',
  'subscriptions',
  'receipts',
  'keepsakes',
];

function createExport(call: ServerCall): FinanceExport {
  const { tables, user, now } = call;
  const profile = tables.get('profiles', user.id)!;
  const preferences = tables.get('user_preferences', user.id)!;
  const categories = getUndeletedRecords(call, 'categories');
  const getCategoryName = (id: string | null) =>
    categories.find((category) => category.id === id)?.name ?? '';
  const splits = getUndeletedRecords(call, 'transaction_splits');
  const receipts = getUndeletedRecords(call, 'receipts');
  const transactions = getUndeletedRecords(call, 'transactions');
  const usedWalletIds = new Set(
    transactions.flatMap((transaction) => [transaction.accountId, transaction.destinationAccountId]),
  );
  const wallets = getOwnRecords(call, 'wallets').filter(
    ({ id, deletedAt }) => !deletedAt || usedWalletIds.has(id),
  );
  const { planningPeriods, planningCloses } = getPlan(tables, user.id);
  const getMonthLimits = (budget: string) =>
    Object.entries(planningPeriods)
      .filter(([key]) => key.slice(8) === budget)
      .map(([key, limit]) => [key.slice(0, 7), limit]);

  const data: FinanceExportData = {
    version: 2,
    name: profile.displayName,
    onboarded: preferences.onboardingCompleted,
    hideBalance: preferences.hideBalance,
    wallets: wallets.map(({ id, name, openingBalance, currencyCode, archived }) => ({
      id,
      name,
      openingBalance,
      currencyCode,
      archived,
    })),
    entries: transactions.map((transaction) => ({
      id: transaction.id,
      title: transaction.title,
      amount: transaction.amount,
      type: transaction.kind === 'refund' ? 'income' : transaction.kind,
      walletId: transaction.accountId,
      destinationId: transaction.destinationAccountId,
      category: getCategoryName(transaction.categoryId),
      date: transaction.occurredAt,
      note: transaction.note,
      refundOf: transaction.refundOfTransactionId,
      reconciled: Boolean(transaction.reconciledAccountIds?.length),
      reconciledWalletIds: transaction.reconciledAccountIds ?? [],
      parts: splits
        .filter(({ transactionId }) => transactionId === transaction.id)
        .map(({ categoryId, amount }) => ({ category: getCategoryName(categoryId), amount })),
      receiptPath:
        receipts.find(({ transactionId }) => transactionId === transaction.id)?.storagePath ?? null,
    })),
    budgets: getUndeletedRecords(call, 'budgets').map(
      ({ id, categoryId, name, defaultLimit, alertPercent }) => ({
        id,
        // Uses the name of the budget if its category was archived.
        category: getCategoryName(categoryId) || name,
        limit: defaultLimit,
        alertPercent,
        monthLimits: Object.fromEntries(getMonthLimits(id)),
      }),
    ),
    bills: getUndeletedRecords(call, 'bills').map(({ id, title, amount, dueAt, paidTransactionId }) => ({
      id,
      title,
      amount,
      dueDate: dueAt,
      paidEntryId: paidTransactionId,
    })),
    keepsakes: getUndeletedRecords(call, 'keepsakes').map(({ purchasedAt, mediaPath, ...keepsake }) => ({
      id: keepsake.id,
      title: keepsake.title,
      amount: keepsake.amount,
      date: purchasedAt,
      note: keepsake.note,
      category: keepsake.category,
      warrantyUntil: keepsake.warrantyUntil,
      returnUntil: keepsake.returnUntil,
      photoPath: mediaPath,
    })),
    subscriptions: getUndeletedRecords(call, 'subscriptions').map((subscription) => ({
      id: subscription.id,
      name: subscription.title,
      amount: subscription.amount,
      cycleMonths: subscription.cycleMonths,
      nextDate: subscription.nextDueAt,
      active: subscription.active,
      note: subscription.note,
      alertDays: subscription.alertDays,
    })),
    closedMonths: Object.values(planningCloses).map(({ month, closedAt, income, expense, note }) => ({
      month,
      closedAt,
      income,
      expense,
      note,
    })),
    customCategories: categories.filter(({ custom }) => custom).map(({ name }) => name),
    preferences: { currency: preferences.currencyCode },
  };
  return { format: 'tandry-export-v1', schemaVersion: 1, exportedAt: now, revision: getRevision(call), data };
}

function readImport({ tables, user }: ServerCall, input: unknown): FinanceExportData {
  const { format, data } = (input ?? {}) as Partial<FinanceExport>;
  if (format !== 'tandry-export-v1' || !isFinancePayload(data))
    throw new RequestError(422, 'This is no export');
  const photoPaths = [
    ...data.entries.map((transaction) => transaction.receiptPath),
    ...data.keepsakes.map((item) => item.photoPath),
  ];
  for (const path of photoPaths) {
    const isUploaded = !path || tables.get('files', `tandry-media/${path}`)?.userId === user.id;
    if (!isUploaded) throw new RequestError(422, 'A photo was not uploaded');
  }
  return data;
}

/** Replaces all records of the user with those from a file. All records get new ids. */
function replaceFinances(call: ServerCall, data: FinanceExportData): void {
  for (const table of financeTables)
    for (const { id } of getOwnRecords(call, table)) call.tables.remove(table, id);
  const { user } = call;
  const getCurrency = (currency?: string) => currency ?? data.preferences.currency ?? 'VND';

  const categoryNames = [
    ...data.customCategories,
    ...data.entries.flatMap(({ category, parts }) => [category, ...parts.map((split) => split.category)]),
    ...data.budgets.map(({ category }) => category),
  ];
  const builtInCategories = defaultGuestCategories();
  const customCategoryNames = [...new Set(categoryNames)].filter(
    (name) => name && !builtInCategories.some((category) => category.name === name),
  );
  const customCategoryFields = { kind: 'both', color: null, icon: null, custom: true } as const;
  const categoryIdsByName = new Map(
    [...builtInCategories, ...customCategoryNames.map((name) => ({ name, ...customCategoryFields }))].map(
      ({ name, kind, color, icon, custom }) => [
        name,
        addRecord(call, 'categories', { name, kind, color, icon, custom }).id,
      ],
    ),
  );
  const newWalletIds = new Map(
    data.wallets.map(({ id, name, openingBalance, currencyCode, archived = false }) => {
      const walletFields = {
        name,
        openingBalance,
        kind: 'cash',
        currencyCode: getCurrency(currencyCode),
      } as const;
      const wallet = addRecord(call, 'wallets', { ...walletFields, archived });
      if (archived) call.tables.put('wallets', { ...wallet, deletedAt: call.now });
      return [id, wallet.id];
    }),
  );
  const newTransactionIds = new Map<string, string>();
  const addTransaction = (entry: LegacyEntry) => {
    const accountId = newWalletIds.get(entry.walletId);
    if (!accountId) throw new RequestError(422, 'A transaction has an unknown wallet');
    const { id } = addRecord(call, 'transactions', {
      title: entry.title,
      amount: entry.amount,
      kind: (entry.refundOf ? 'refund' : entry.type) as Transaction['kind'],
      accountId,
      destinationAccountId: newWalletIds.get(entry.destinationId ?? '') ?? null,
      categoryId: categoryIdsByName.get(entry.category) ?? null,
      occurredAt: entry.date,
      note: entry.note,
      refundOfTransactionId: newTransactionIds.get(entry.refundOf ?? '') ?? null,
    });
    newTransactionIds.set(entry.id, id);
    for (const { category, amount } of entry.parts) {
      addRecord(call, 'transaction_splits', {
        transactionId: id,
        categoryId: categoryIdsByName.get(category)!,
        amount,
      });
    }
    if (entry.receiptPath) addReceipt(call, id, entry);
  };
  // Adds refunds last, because each refund needs its expense.
  for (const transaction of data.entries.filter(({ refundOf }) => !refundOf)) addTransaction(transaction);
  for (const transaction of data.entries.filter(({ refundOf }) => refundOf)) addTransaction(transaction);

  const planningPeriods: Record<string, number> = {};
  for (const { category, limit, alertPercent, monthLimits } of data.budgets) {
    const budgetFields = { name: category, defaultLimit: limit, alertPercent, active: true };
    const { id } = addRecord(call, 'budgets', {
      ...budgetFields,
      categoryId: categoryIdsByName.get(category)!,
    });
    for (const [month, monthLimit] of Object.entries(monthLimits)) {
      planningPeriods[createPlanningPeriodKey(month, id)] = monthLimit;
    }
  }
  const closedMonths = data.closedMonths.map((close) => [close.month, { ...close, rollover: false }]);
  const planningCloses = Object.fromEntries(closedMonths);
  call.tables.put('plans', { ...getPlan(call.tables, user.id), planningPeriods, planningCloses });
  for (const { title, amount, dueDate, paidEntryId } of data.bills) {
    const paidTransactionId = newTransactionIds.get(paidEntryId ?? '') ?? null;
    addRecord(call, 'bills', {
      title,
      amount,
      dueAt: dueDate,
      paidTransactionId,
      status: paidEntryId ? 'paid' : 'pending',
    });
  }
  for (const { name, nextDate, id: _, ...subscription } of data.subscriptions) {
    const cadence = subscription.cycleMonths === 1 ? 'monthly' : 'custom';
    addRecord(call, 'subscriptions', {
      ...subscription,
      title: name,
      nextDueAt: nextDate,
      cadence,
      walletId: null,
      categoryId: null,
    });
  }
  for (const { id: _, date, photoPath, ...item } of data.keepsakes) {
    addRecord(call, 'keepsakes', { ...item, purchasedAt: date, mediaPath: photoPath ?? null });
  }
  const profile = call.tables.get('profiles', user.id)!;
  call.tables.put('profiles', { ...profile, displayName: data.name });
  const preferences = call.tables.get('user_preferences', user.id)!;
  call.tables.put('user_preferences', {
    ...preferences,
    currencyCode: getCurrency(),
    hideBalance: data.hideBalance,
    onboardingCompleted: data.onboarded,
  });
}

function addReceipt(
  call: ServerCall,
  transactionId: string,
  { title, amount, date, receiptPath }: LegacyEntry,
): void {
  addRecord(call, 'receipts', {
    transactionId,
    storagePath: receiptPath!,
    merchant: title,
    detectedTotal: amount,
    purchasedAt: date,
    currencyCode: 'VND',
    confidence: null,
    ocrProvider: null,
    reviewRequired: false,
    status: 'confirmed',
    rawText: null,
    imageSha256: '',
    lineItems: [],
  });
}

/** Routes that export and restore all records of a user. */
export const exportRoutes: Routes = {
  'GET /v1/export': createExport,
  'GET /v1/finance/snapshot': (call) => ({ revision: getRevision(call) }),
  'POST /v1/import': (call) => countRecords(readImport(call, call.body)),
  'PUT /v1/import': (call) => {
    const { confirmation, expectedRevision, export: input } = call.body as Record<string, unknown>;
    if (confirmation !== 'RESTORE') throw new RequestError(400, 'Confirm with RESTORE');
    if (expectedRevision !== getRevision(call)) throw new RequestError(409, 'Changed by another request');
    replaceFinances(call, readImport(call, input));
    return { restored: true };
  },
};
