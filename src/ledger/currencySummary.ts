import { memoizeByObject } from './memoizeByObject';
import { isMoney, MAX_MONEY } from './money';
import { isMonth } from './months';
import { isCurrency } from './recordChecks';
import type { Account, Transaction, TransactionKind } from './records';
import { groupByLocalMonth } from './transactionsOfMonth';

export interface CurrencyTotal {
  currency: string;
  /** The total balance of all active wallets in this currency. */
  balance: number;
  /** The income of the selected month. */
  income: number;
  /** The expenses of the selected month minus the refunds. Never negative. */
  expense: number;
}

export interface CurrencySummary {
  totals: CurrencyTotal[];
  /** The balances of the active wallets, by wallet id. */
  walletBalances: Record<string, number>;
  /** The ids of transactions whose wallet is archived or missing. They don't count in the totals. */
  unscopedTransactionIds: string[];
}

interface TransactionSums {
  /** The balances of the active wallets, by wallet id. */
  balanceByWallet: Map<string, number>;
  currencyTotalByWallet: Map<string, CurrencyTotal>;
  /** The ids of all transactions that were added up. They are used to find duplicates. */
  transactionIds: Set<string>;
  unscopedTransactionIds: string[];
  /** The sum of all amounts, with negative amounts counted as positive. */
  sumOfAbsoluteAmounts: number;
}

const validTransactionKinds: ReadonlySet<TransactionKind> = new Set([
  'income',
  'expense',
  'refund',
  'transfer',
]);

/** Calculates the balances of all wallets, and the income and expenses of one month, for each currency. */
export function summarizeCurrencies(
  accounts: Account[],
  transactions: Transaction[],
  month: string,
  timeZone: string,
): CurrencySummary {
  if (!isMonth(month)) throw new Error('Invalid summary month');
  const transactionsByMonth = groupByLocalMonth(transactions, timeZone);
  const transactionSums =
    combineMonthSums(accounts, transactions, transactionsByMonth, month) ??
    addTransactions(createInitialSums(accounts), transactions, new Set(transactionsByMonth.get(month)));

  const totals = new Set(transactionSums.currencyTotalByWallet.values());
  for (const [id, balance] of transactionSums.balanceByWallet) {
    const currencyTotal = transactionSums.currencyTotalByWallet.get(id)!;
    currencyTotal.balance = requireValidMoney(currencyTotal.balance + balance);
  }
  return {
    totals: [...totals]
      .map((total) => ({ ...total, expense: Math.max(0, total.expense) }))
      .sort((a, b) => a.currency.localeCompare(b.currency)),
    walletBalances: Object.fromEntries(transactionSums.balanceByWallet),
    unscopedTransactionIds: transactionSums.unscopedTransactionIds,
  };
}

function createInitialSums(accounts: Account[]): TransactionSums {
  const balanceByWallet = new Map<string, number>();
  const totals = new Map<string, CurrencyTotal>();
  const currencyTotalByWallet = new Map<string, CurrencyTotal>();
  let sumOfAbsoluteAmounts = 0;
  for (const { id, currencyCode: currency, openingBalance, archived, deletedAt } of accounts) {
    if (deletedAt || archived) continue;
    if (balanceByWallet.has(id) || !isCurrency(currency)) throw new Error('Invalid wallet scope');
    balanceByWallet.set(id, requireValidMoney(openingBalance));
    sumOfAbsoluteAmounts += Math.abs(openingBalance);
    const currencyTotal = totals.get(currency) ?? { currency, balance: 0, income: 0, expense: 0 };
    totals.set(currency, currencyTotal);
    currencyTotalByWallet.set(id, currencyTotal);
  }
  return {
    balanceByWallet,
    currencyTotalByWallet,
    transactionIds: new Set(),
    unscopedTransactionIds: [],
    sumOfAbsoluteAmounts,
  };
}

/** Adds the amounts of transactions to the wallet balances and the monthly totals. */
function addTransactions(
  transactionSums: TransactionSums,
  transactions: Transaction[],
  countedTransactions: ReadonlySet<Transaction>,
): TransactionSums {
  const { balanceByWallet, currencyTotalByWallet, transactionIds, unscopedTransactionIds } = transactionSums;
  for (const transaction of transactions) {
    if (transaction.deletedAt) continue;
    const { id, amount, kind, accountId, destinationAccountId, occurredAt } = transaction;
    if (transactionIds.has(id) || Number.isNaN(Date.parse(occurredAt)))
      throw new Error('Invalid financial entry');
    transactionIds.add(id);
    if (requireValidMoney(amount) <= 0 || !validTransactionKinds.has(kind))
      throw new Error('Invalid financial entry');
    transactionSums.sumOfAbsoluteAmounts += amount;

    const sourceCurrencyTotal = currencyTotalByWallet.get(accountId);
    const destinationCurrencyTotal = destinationAccountId
      ? currencyTotalByWallet.get(destinationAccountId)
      : undefined;
    if (
      kind === 'transfer' &&
      sourceCurrencyTotal &&
      destinationCurrencyTotal &&
      sourceCurrencyTotal !== destinationCurrencyTotal
    ) {
      throw new Error('Cross-currency transfer needs explicit conversion data');
    }
    if (sourceCurrencyTotal) {
      const isOutgoing = kind === 'expense' || kind === 'transfer';
      balanceByWallet.set(
        accountId,
        requireValidMoney(balanceByWallet.get(accountId)! + (isOutgoing ? -amount : amount)),
      );
      if (kind !== 'transfer' && countedTransactions.has(transaction)) {
        if (kind === 'income')
          sourceCurrencyTotal.income = requireValidMoney(sourceCurrencyTotal.income + amount);
        else
          sourceCurrencyTotal.expense = requireValidMoney(
            sourceCurrencyTotal.expense + (kind === 'refund' ? -amount : amount),
          );
      }
    } else if (kind !== 'transfer') {
      unscopedTransactionIds.push(id);
    }
    if (kind === 'transfer' && destinationAccountId && destinationCurrencyTotal) {
      balanceByWallet.set(
        destinationAccountId,
        requireValidMoney(balanceByWallet.get(destinationAccountId)! + amount),
      );
    }
  }
  return transactionSums;
}

/** Adds up the transactions of one month. Returns null if the data is invalid. */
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

/** Adds up the sums of all months. Returns null if the data is invalid. */
function combineMonthSums(
  accounts: Account[],
  transactions: Transaction[],
  transactionsByMonth: Map<string, Transaction[]>,
  month: string,
): TransactionSums | null {
  const combinedSums = createInitialSums(accounts);
  let transactionCount = 0;
  for (const [monthKey, records] of transactionsByMonth) {
    const transactionSums = getMonthSums(accounts)(records);
    if (!transactionSums) return null;
    combinedSums.sumOfAbsoluteAmounts += transactionSums.sumOfAbsoluteAmounts;
    transactionCount += transactionSums.transactionIds.size;
    for (const id of transactionSums.transactionIds) combinedSums.transactionIds.add(id);
    for (const [id, balance] of transactionSums.balanceByWallet)
      combinedSums.balanceByWallet.set(id, combinedSums.balanceByWallet.get(id)! + balance);
    if (monthKey === month) {
      for (const [id, { income, expense }] of transactionSums.currencyTotalByWallet) {
        Object.assign(combinedSums.currencyTotalByWallet.get(id)!, { income, expense });
      }
    }
    combinedSums.unscopedTransactionIds.push(...transactionSums.unscopedTransactionIds);
  }
  if (combinedSums.transactionIds.size < transactionCount || combinedSums.sumOfAbsoluteAmounts > MAX_MONEY)
    return null;
  if (combinedSums.unscopedTransactionIds.length > 0) {
    const unscopedTransactionIds = new Set(combinedSums.unscopedTransactionIds);
    combinedSums.unscopedTransactionIds = transactions.flatMap(({ id, deletedAt }) =>
      !deletedAt && unscopedTransactionIds.has(id) ? id : [],
    );
  }
  return combinedSums;
}

function requireValidMoney(value: number): number {
  if (!isMoney(value)) throw new Error('Invalid currency total');
  return value;
}
