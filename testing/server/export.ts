import { isFinancePayload } from '@/src/backup/account/isFinancePayload';
import {
  countRecords,
  type FinanceExport,
  type FinanceExportData,
  type LegacyEntry,
} from '@/src/ledger/financeExport';
import { defaultGuestCategories, planningPeriodKey } from '@/src/ledger/guestFinance';
import type { Transaction } from '@/src/ledger/records';
import { planOf } from './planning';
import { add, live, own } from './records';
import { type Call, Refusal, type Routes } from './routing';
import type { FinanceTable } from './tables';

/** Every change of the person's finances counts: who restores says which state they have seen. */
const revisionOf = (call: Call) =>
  tables.reduce((sum, table) => sum + own(call, table).reduce((part, { version }) => part + version, 0), 0);

const tables: FinanceTable[] = [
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

function exportOf(call: Call): FinanceExport {
  const { tables, person, now } = call;
  const profile = tables.get('profiles', person.id)!;
  const preferences = tables.get('user_preferences', person.id)!;
  const categories = live(call, 'categories');
  const nameOf = (id: string | null) => categories.find((category) => category.id === id)?.name ?? '';
  const splits = live(call, 'transaction_splits');
  const receipts = live(call, 'receipts');
  const entries = live(call, 'transactions');
  const named = new Set(entries.flatMap((entry) => [entry.accountId, entry.destinationAccountId]));
  const wallets = own(call, 'wallets').filter(({ id, deletedAt }) => !deletedAt || named.has(id));
  const { planningPeriods, planningCloses } = planOf(tables, person.id);
  const monthLimits = (budget: string) =>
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
    entries: entries.map((entry) => ({
      id: entry.id,
      title: entry.title,
      amount: entry.amount,
      type: entry.kind === 'refund' ? 'income' : entry.kind,
      walletId: entry.accountId,
      destinationId: entry.destinationAccountId,
      category: nameOf(entry.categoryId),
      date: entry.occurredAt,
      note: entry.note,
      refundOf: entry.refundOfTransactionId,
      reconciled: Boolean(entry.reconciledAccountIds?.length),
      reconciledWalletIds: entry.reconciledAccountIds ?? [],
      parts: splits
        .filter(({ transactionId }) => transactionId === entry.id)
        .map(({ categoryId, amount }) => ({ category: nameOf(categoryId), amount })),
      receiptPath: receipts.find(({ transactionId }) => transactionId === entry.id)?.storagePath ?? null,
    })),
    budgets: live(call, 'budgets').map(({ id, categoryId, name, defaultLimit, alertPercent }) => ({
      id,
      // A pocket outlives its category.
      category: nameOf(categoryId) || name,
      limit: defaultLimit,
      alertPercent,
      monthLimits: Object.fromEntries(monthLimits(id)),
    })),
    bills: live(call, 'bills').map(({ id, title, amount, dueAt, paidTransactionId }) => ({
      id,
      title,
      amount,
      dueDate: dueAt,
      paidEntryId: paidTransactionId,
    })),
    keepsakes: live(call, 'keepsakes').map(({ purchasedAt, mediaPath, ...keepsake }) => ({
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
    subscriptions: live(call, 'subscriptions').map((cost) => ({
      id: cost.id,
      name: cost.title,
      amount: cost.amount,
      cycleMonths: cost.cycleMonths,
      nextDate: cost.nextDueAt,
      active: cost.active,
      note: cost.note,
      alertDays: cost.alertDays,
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
  return { format: 'tandry-export-v1', schemaVersion: 1, exportedAt: now, revision: revisionOf(call), data };
}

function readImport({ tables, person }: Call, given: unknown): FinanceExportData {
  const { format, data } = (given ?? {}) as Partial<FinanceExport>;
  if (format !== 'tandry-export-v1' || !isFinancePayload(data)) throw new Refusal(422, 'This is no export');
  const photos = [
    ...data.entries.map((entry) => entry.receiptPath),
    ...data.keepsakes.map((item) => item.photoPath),
  ];
  for (const path of photos) {
    const isThere = !path || tables.get('files', `tandry-media/${path}`)?.userId === person.id;
    if (!isThere) throw new Refusal(422, 'A photo was not uploaded');
  }
  return data;
}

/** The records get new ids, as they may have come from another account. */
function replaceAll(call: Call, data: FinanceExportData): void {
  for (const table of tables) for (const { id } of own(call, table)) call.tables.remove(table, id);
  const { person } = call;
  const currencyOf = (currency?: string) => currency ?? data.preferences.currency ?? 'VND';

  const names = [
    ...data.customCategories,
    ...data.entries.flatMap(({ category, parts }) => [category, ...parts.map((part) => part.category)]),
    ...data.budgets.map(({ category }) => category),
  ];
  const builtIn = defaultGuestCategories();
  const ownNames = [...new Set(names)].filter(
    (name) => name && !builtIn.some((category) => category.name === name),
  );
  const look = { kind: 'both', color: null, icon: null, custom: true } as const;
  const categories = new Map(
    [...builtIn, ...ownNames.map((name) => ({ name, ...look }))].map(
      ({ name, kind, color, icon, custom }) => [
        name,
        add(call, 'categories', { name, kind, color, icon, custom }).id,
      ],
    ),
  );
  const wallets = new Map(
    data.wallets.map(({ id, name, openingBalance, currencyCode, archived = false }) => {
      const look = { name, openingBalance, kind: 'cash', currencyCode: currencyOf(currencyCode) } as const;
      const wallet = add(call, 'wallets', { ...look, archived });
      if (archived) call.tables.put('wallets', { ...wallet, deletedAt: call.now });
      return [id, wallet.id];
    }),
  );
  const entries = new Map<string, string>();
  const addEntry = (entry: LegacyEntry) => {
    const accountId = wallets.get(entry.walletId);
    if (!accountId) throw new Refusal(422, 'A wallet is missing');
    const { id } = add(call, 'transactions', {
      title: entry.title,
      amount: entry.amount,
      kind: (entry.refundOf ? 'refund' : entry.type) as Transaction['kind'],
      accountId,
      destinationAccountId: wallets.get(entry.destinationId ?? '') ?? null,
      categoryId: categories.get(entry.category) ?? null,
      occurredAt: entry.date,
      note: entry.note,
      refundOfTransactionId: entries.get(entry.refundOf ?? '') ?? null,
    });
    entries.set(entry.id, id);
    for (const { category, amount } of entry.parts) {
      add(call, 'transaction_splits', { transactionId: id, categoryId: categories.get(category)!, amount });
    }
    if (entry.receiptPath) addReceipt(call, id, entry);
  };
  // What is paid back must be there before its refund.
  for (const entry of data.entries.filter(({ refundOf }) => !refundOf)) addEntry(entry);
  for (const entry of data.entries.filter(({ refundOf }) => refundOf)) addEntry(entry);

  const planningPeriods: Record<string, number> = {};
  for (const { category, limit, alertPercent, monthLimits } of data.budgets) {
    const pocket = { name: category, defaultLimit: limit, alertPercent, active: true };
    const { id } = add(call, 'budgets', { ...pocket, categoryId: categories.get(category)! });
    for (const [month, ownLimit] of Object.entries(monthLimits)) {
      planningPeriods[planningPeriodKey(month, id)] = ownLimit;
    }
  }
  const closes = data.closedMonths.map((close) => [close.month, { ...close, rollover: false }]);
  const planningCloses = Object.fromEntries(closes);
  call.tables.put('plans', { ...planOf(call.tables, person.id), planningPeriods, planningCloses });
  for (const { title, amount, dueDate, paidEntryId } of data.bills) {
    const paidTransactionId = entries.get(paidEntryId ?? '') ?? null;
    add(call, 'bills', {
      title,
      amount,
      dueAt: dueDate,
      paidTransactionId,
      status: paidEntryId ? 'paid' : 'pending',
    });
  }
  for (const { name, nextDate, id: _, ...cost } of data.subscriptions) {
    const cadence = cost.cycleMonths === 1 ? 'monthly' : 'custom';
    add(call, 'subscriptions', {
      ...cost,
      title: name,
      nextDueAt: nextDate,
      cadence,
      walletId: null,
      categoryId: null,
    });
  }
  for (const { id: _, date, photoPath, ...item } of data.keepsakes) {
    add(call, 'keepsakes', { ...item, purchasedAt: date, mediaPath: photoPath ?? null });
  }
  const profile = call.tables.get('profiles', person.id)!;
  call.tables.put('profiles', { ...profile, displayName: data.name });
  const preferences = call.tables.get('user_preferences', person.id)!;
  call.tables.put('user_preferences', {
    ...preferences,
    currencyCode: currencyOf(),
    hideBalance: data.hideBalance,
    onboardingCompleted: data.onboarded,
  });
}

function addReceipt(
  call: Call,
  transactionId: string,
  { title, amount, date, receiptPath }: LegacyEntry,
): void {
  add(call, 'receipts', {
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

/** All of a person's finances at once. */
export const exportRoutes: Routes = {
  'GET /v1/export': exportOf,
  'GET /v1/finance/snapshot': (call) => ({ revision: revisionOf(call) }),
  'POST /v1/import': (call) => countRecords(readImport(call, call.body)),
  'PUT /v1/import': (call) => {
    const { confirmation, expectedRevision, export: given } = call.body as Record<string, unknown>;
    if (confirmation !== 'RESTORE') throw new Refusal(400, 'Confirm with RESTORE');
    if (expectedRevision !== revisionOf(call)) throw new Refusal(409, 'Changed elsewhere in the meantime');
    replaceAll(call, readImport(call, given));
    return { restored: true };
  },
};
