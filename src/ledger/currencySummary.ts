import { memoizeByObject } from './memoizeByObject';
import { isMoney, MAX_MONEY } from './money';
import { isMonth } from './months';
import { isCurrency } from './recordChecks';
import type { Account, Transaction, TransactionKind } from './records';
import { zoneMonths } from './transactionsOfMonth';

export interface CurrencyTotal {
  currency: string;
  /** Of the active wallets, over all time. */
  balance: number;
  /** Of the month. */
  income: number;
  /** Of the month, less its refunds; never below 0. */
  expense: number;
}

export interface CurrencySummary {
  totals: CurrencyTotal[];
  /** The balance of every active wallet, by its id. */
  walletBalances: Record<string, number>;
  /** Transactions whose wallet is archived or gone: they count nowhere. */
  unscopedTransactionIds: string[];
}

interface Sums {
  /** By the id of each active wallet. */
  balances: Map<string, number>;
  totalOfWallet: Map<string, CurrencyTotal>;
  /** What counts, by its id. */
  entries: Set<string>;
  unscopedTransactionIds: string[];
  /** All amounts, whichever way they went. */
  moved: number;
}

const kinds: ReadonlySet<TransactionKind> = new Set(['income', 'expense', 'refund', 'transfer']);

/** The balance of every active wallet, and per currency the balance with the income and expense of one month. */
export function summarizeCurrencies(
  accounts: Account[],
  transactions: Transaction[],
  month: string,
  timeZone: string,
): CurrencySummary {
  if (!isMonth(month)) throw new Error('Invalid summary month');
  const months = zoneMonths(transactions, timeZone);
  const sums =
    sumUpMonths(accounts, transactions, months, month) ??
    sumUp(openWallets(accounts), transactions, new Set(months.get(month)));

  const totals = new Set(sums.totalOfWallet.values());
  for (const [id, balance] of sums.balances) {
    const total = sums.totalOfWallet.get(id)!;
    total.balance = money(total.balance + balance);
  }
  return {
    totals: [...totals]
      .map((total) => ({ ...total, expense: Math.max(0, total.expense) }))
      .sort((a, b) => a.currency.localeCompare(b.currency)),
    walletBalances: Object.fromEntries(sums.balances),
    unscopedTransactionIds: sums.unscopedTransactionIds,
  };
}

function openWallets(accounts: Account[]): Sums {
  const balances = new Map<string, number>();
  const totals = new Map<string, CurrencyTotal>();
  const totalOfWallet = new Map<string, CurrencyTotal>();
  let moved = 0;
  for (const { id, currencyCode: currency, openingBalance, archived, deletedAt } of accounts) {
    if (deletedAt || archived) continue;
    if (balances.has(id) || !isCurrency(currency)) throw new Error('Invalid wallet scope');
    balances.set(id, money(openingBalance));
    moved += Math.abs(openingBalance);
    const total = totals.get(currency) ?? { currency, balance: 0, income: 0, expense: 0 };
    totals.set(currency, total);
    totalOfWallet.set(id, total);
  }
  return { balances, totalOfWallet, entries: new Set(), unscopedTransactionIds: [], moved };
}

/** Adds one entry after the other. `counted` are those that are income and expense of the month. */
function sumUp(sums: Sums, transactions: Transaction[], counted: ReadonlySet<Transaction>): Sums {
  const { balances, totalOfWallet, entries, unscopedTransactionIds } = sums;
  for (const transaction of transactions) {
    if (transaction.deletedAt) continue;
    const { id, amount, kind, accountId, destinationAccountId, occurredAt } = transaction;
    if (entries.has(id) || Number.isNaN(Date.parse(occurredAt))) throw new Error('Invalid financial entry');
    entries.add(id);
    if (money(amount) <= 0 || !kinds.has(kind)) throw new Error('Invalid financial entry');
    sums.moved += amount;

    const source = totalOfWallet.get(accountId);
    const destination = destinationAccountId ? totalOfWallet.get(destinationAccountId) : undefined;
    if (kind === 'transfer' && source && destination && source !== destination) {
      throw new Error('Cross-currency transfer needs explicit conversion data');
    }
    if (source) {
      const leaves = kind === 'expense' || kind === 'transfer';
      balances.set(accountId, money(balances.get(accountId)! + (leaves ? -amount : amount)));
      if (kind !== 'transfer' && counted.has(transaction)) {
        if (kind === 'income') source.income = money(source.income + amount);
        else source.expense = money(source.expense + (kind === 'refund' ? -amount : amount));
      }
    } else if (kind !== 'transfer') {
      unscopedTransactionIds.push(id);
    }
    if (kind === 'transfer' && destinationAccountId && destination) {
      balances.set(destinationAccountId, money(balances.get(destinationAccountId)! + amount));
    }
  }
  return sums;
}

/** What a month alone comes to; null when something in it can't be summed up. */
const monthSums = memoizeByObject((accounts: Account[]) => {
  const emptied = accounts.map((account) => ({ ...account, openingBalance: 0 }));
  return memoizeByObject((records: Transaction[]): Sums | null => {
    try {
      return sumUp(openWallets(emptied), records, new Set(records));
    } catch {
      return null;
    }
  });
});

/**
 * The same from what each month comes to, of which a change touches one. Null when only all entries in their order can
 * tell the result: where some record is damaged, or a sum might leave the range of money on the way.
 */
function sumUpMonths(
  accounts: Account[],
  transactions: Transaction[],
  months: Map<string, Transaction[]>,
  month: string,
): Sums | null {
  const all = openWallets(accounts);
  let count = 0;
  for (const [name, records] of months) {
    const sums = monthSums(accounts)(records);
    if (!sums) return null;
    all.moved += sums.moved;
    count += sums.entries.size;
    for (const id of sums.entries) all.entries.add(id);
    for (const [id, balance] of sums.balances) all.balances.set(id, all.balances.get(id)! + balance);
    if (name === month) {
      for (const [id, { income, expense }] of sums.totalOfWallet) {
        Object.assign(all.totalOfWallet.get(id)!, { income, expense });
      }
    }
    all.unscopedTransactionIds.push(...sums.unscopedTransactionIds);
  }
  if (all.entries.size < count || all.moved > MAX_MONEY) return null;
  if (all.unscopedTransactionIds.length > 0) {
    const unscoped = new Set(all.unscopedTransactionIds);
    all.unscopedTransactionIds = transactions.flatMap(({ id, deletedAt }) =>
      !deletedAt && unscoped.has(id) ? id : [],
    );
  }
  return all;
}

function money(value: number): number {
  if (!isMoney(value)) throw new Error('Invalid currency total');
  return value;
}
