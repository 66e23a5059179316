import { isMoney } from './money';
import { isMonth } from './months';
import { isCurrency } from './recordChecks';
import type { Account, Transaction, TransactionKind } from './records';
import { recordsOfMonth } from './recordsOfMonth';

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

const kinds: ReadonlySet<TransactionKind> = new Set(['income', 'expense', 'refund', 'transfer']);

/** The balance of every active wallet, and per currency the balance with the income and expense of one month. */
export function summarizeCurrencies(
  accounts: Account[],
  transactions: Transaction[],
  month: string,
  timeZone: string,
): CurrencySummary {
  if (!isMonth(month)) throw new Error('Invalid summary month');
  const ofMonth = new Set(recordsOfMonth(transactions, month, timeZone));

  const balances = new Map<string, number>();
  const totals = new Map<string, CurrencyTotal>();
  const totalOfWallet = new Map<string, CurrencyTotal>();
  for (const account of accounts) {
    if (account.deletedAt || account.archived) continue;
    const currency = account.currencyCode;
    if (balances.has(account.id) || !isCurrency(currency)) throw new Error('Invalid wallet scope');
    balances.set(account.id, money(account.openingBalance));
    const total = totals.get(currency) ?? { currency, balance: 0, income: 0, expense: 0 };
    totals.set(currency, total);
    totalOfWallet.set(account.id, total);
  }

  const seen = new Set<string>();
  const unscopedTransactionIds: string[] = [];
  for (const transaction of transactions) {
    if (transaction.deletedAt) continue;
    const { id, amount, kind, accountId, destinationAccountId, occurredAt } = transaction;
    if (seen.has(id) || Number.isNaN(Date.parse(occurredAt))) throw new Error('Invalid financial entry');
    seen.add(id);
    if (money(amount) <= 0 || !kinds.has(kind)) throw new Error('Invalid financial entry');

    const source = totalOfWallet.get(accountId);
    const destination = destinationAccountId ? totalOfWallet.get(destinationAccountId) : undefined;
    if (kind === 'transfer' && source && destination && source !== destination) {
      throw new Error('Cross-currency transfer needs explicit conversion data');
    }
    if (source) {
      const leaves = kind === 'expense' || kind === 'transfer';
      balances.set(accountId, money(balances.get(accountId)! + (leaves ? -amount : amount)));
      if (kind !== 'transfer' && ofMonth.has(transaction)) {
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

  for (const [id, balance] of balances) {
    const total = totalOfWallet.get(id)!;
    total.balance = money(total.balance + balance);
  }
  return {
    totals: [...totals.values()]
      .map((total) => ({ ...total, expense: Math.max(0, total.expense) }))
      .sort((a, b) => a.currency.localeCompare(b.currency)),
    walletBalances: Object.fromEntries(balances),
    unscopedTransactionIds,
  };
}

function money(value: number): number {
  if (!isMoney(value)) throw new Error('Invalid currency total');
  return value;
}
