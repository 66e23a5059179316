import { memoizeByObject } from './memoizeByObject';
import { isMoney, MAX_MONEY } from './money';
import { isMonth } from './months';
import { isCurrency } from './recordChecks';
import type { Account, Transaction, TransactionKind } from './records';
import { groupByLocalMonth } from './transactionsOfMonth';

export interface CurrencyTotal {
  currency: string;
  /** The balance of all active wallets in this currency, from the transactions of all months. */
  balance: number;
  /** The income of the selected month. */
  income: number;
  /** The expenses of the selected month minus its refunds, but at least 0. */
  expense: number;
}

export interface CurrencySummary {
  totals: CurrencyTotal[];
  /** The balances of the active wallets, by wallet id. */
  walletBalances: Record<string, number>;
  /** The ids of transactions whose wallet is archived or missing. The totals don't include them. */
  unscopedTransactionIds: string[];
}

interface TransactionSums {
  /** The balances of the active wallets, by wallet id. */
  balanceByWallet: Map<string, number>;
  currencyTotalByWallet: Map<string, CurrencyTotal>;
  /** The ids of all transactions in the sums. They are used to detect duplicates. */
  transactionIds: Set<string>;
  unscopedTransactionIds: string[];
  /** The sum of all amounts as positive numbers. No balance can be larger than this. */
  absoluteSum: number;
}

const validKinds: ReadonlySet<TransactionKind> = new Set(['income', 'expense', 'refund', 'transfer']);

/** Calculates the balances of all wallets, and the income and expenses of one month, for each currency. */
export function summarizeCurrencies(
  accounts: Account[],
  transactions: Transaction[],
  month: string,
  timeZone: string,
): CurrencySummary {
  if (!isMonth(month)) throw new Error('Invalid summary month');
  const transactionsByMonth = groupByLocalMonth(transactions, timeZone);
  const sums =
    combineMonthSums(accounts, transactions, transactionsByMonth, month) ??
    addTransactions(createInitialSums(accounts), transactions, new Set(transactionsByMonth.get(month)));

  const totals = new Set(sums.currencyTotalByWallet.values());
  for (const [id, balance] of sums.balanceByWallet) {
    const currencyTotal = sums.currencyTotalByWallet.get(id)!;
    currencyTotal.balance = checkMoney(currencyTotal.balance + balance);
  }
  return {
    totals: [...totals]
      .map((total) => ({ ...total, expense: Math.max(0, total.expense) }))
      .sort((a, b) => a.currency.localeCompare(b.currency)),
    walletBalances: Object.fromEntries(sums.balanceByWallet),
    unscopedTransactionIds: sums.unscopedTransactionIds,
  };
}

function createInitialSums(accounts: Account[]): TransactionSums {
  const balanceByWallet = new Map<string, number>();
  const totals = new Map<string, CurrencyTotal>();
  const currencyTotalByWallet = new Map<string, CurrencyTotal>();
  let absoluteSum = 0;
  for (const { id, currencyCode: currency, openingBalance, archived, deletedAt } of accounts) {
    if (deletedAt || archived) continue;
    if (balanceByWallet.has(id) || !isCurrency(currency)) throw new Error('Invalid wallet scope');
    balanceByWallet.set(id, checkMoney(openingBalance));
    absoluteSum += Math.abs(openingBalance);
    const currencyTotal = totals.get(currency) ?? { currency, balance: 0, income: 0, expense: 0 };
    totals.set(currency, currencyTotal);
    currencyTotalByWallet.set(id, currencyTotal);
  }
  return {
    balanceByWallet,
    currencyTotalByWallet,
    transactionIds: new Set(),
    unscopedTransactionIds: [],
    absoluteSum,
  };
}

/** Adds all transactions to the balances, but only `countedTransactions` to income and expenses. */
function addTransactions(
  sums: TransactionSums,
  transactions: Transaction[],
  countedTransactions: ReadonlySet<Transaction>,
): TransactionSums {
  const { balanceByWallet, currencyTotalByWallet, transactionIds, unscopedTransactionIds } = sums;
  for (const transaction of transactions) {
    if (transaction.deletedAt) continue;
    const { id, amount, kind, accountId, destinationAccountId, occurredAt } = transaction;
    if (transactionIds.has(id) || Number.isNaN(Date.parse(occurredAt)))
      throw new Error('Invalid financial entry');
    transactionIds.add(id);
    if (checkMoney(amount) <= 0 || !validKinds.has(kind)) throw new Error('Invalid financial entry');
    sums.absoluteSum += amount;

    const sourceTotal = currencyTotalByWallet.get(accountId);
    const destinationTotal = destinationAccountId
      ? currencyTotalByWallet.get(destinationAccountId)
      : undefined;
    if (kind === 'transfer' && sourceTotal && destinationTotal && sourceTotal !== destinationTotal) {
      throw new Error('Cross-currency transfer needs explicit conversion data');
    }
    if (sourceTotal) {
      const isOutgoing = kind === 'expense' || kind === 'transfer';
      balanceByWallet.set(
        accountId,
        checkMoney(balanceByWallet.get(accountId)! + (isOutgoing ? -amount : amount)),
      );
      if (kind !== 'transfer' && countedTransactions.has(transaction)) {
        if (kind === 'income') sourceTotal.income = checkMoney(sourceTotal.income + amount);
        else sourceTotal.expense = checkMoney(sourceTotal.expense + (kind === 'refund' ? -amount : amount));
      }
    } else if (kind !== 'transfer') {
      unscopedTransactionIds.push(id);
    }
    if (kind === 'transfer' && destinationAccountId && destinationTotal) {
      balanceByWallet.set(
        destinationAccountId,
        checkMoney(balanceByWallet.get(destinationAccountId)! + amount),
      );
    }
  }
  return sums;
}

/** Adds up the transactions of one month. Returns null if a record is invalid. */
const getMonthSums = memoizeByObject((accounts: Account[]) => {
  const accountsWithoutBalance = accounts.map((account) => ({ ...account, openingBalance: 0 }));
  return memoizeByObject((records: Transaction[]): TransactionSums | null => {
    try {
      return addTransactions(createInitialSums(accountsWithoutBalance), records, new Set(records));
    } catch {
      return null;
    }
  });
});

/** Adds up the memoized sums of all months. Returns null if a record is invalid or a sum could be too large. */
function combineMonthSums(
  accounts: Account[],
  transactions: Transaction[],
  transactionsByMonth: Map<string, Transaction[]>,
  month: string,
): TransactionSums | null {
  const combinedSums = createInitialSums(accounts);
  let transactionCount = 0;
  for (const [monthKey, records] of transactionsByMonth) {
    const sums = getMonthSums(accounts)(records);
    if (!sums) return null;
    combinedSums.absoluteSum += sums.absoluteSum;
    transactionCount += sums.transactionIds.size;
    for (const id of sums.transactionIds) combinedSums.transactionIds.add(id);
    for (const [id, balance] of sums.balanceByWallet)
      combinedSums.balanceByWallet.set(id, combinedSums.balanceByWallet.get(id)! + balance);
    if (monthKey === month) {
      for (const [id, { income, expense }] of sums.currencyTotalByWallet) {
        Object.assign(combinedSums.currencyTotalByWallet.get(id)!, { income, expense });
      }
    }
    combinedSums.unscopedTransactionIds.push(...sums.unscopedTransactionIds);
  }
  if (combinedSums.transactionIds.size < transactionCount || combinedSums.absoluteSum > MAX_MONEY)
    return null;
  if (combinedSums.unscopedTransactionIds.length > 0) {
    const unscopedIds = new Set(combinedSums.unscopedTransactionIds);
    combinedSums.unscopedTransactionIds = transactions.flatMap(({ id, deletedAt }) =>
      !deletedAt && unscopedIds.has(id) ? id : [],
    );
  }
  return combinedSums;
}

function checkMoney(value: number): number {
  if (!isMoney(value)) throw new Error('Invalid currency total');
  return value;
}
