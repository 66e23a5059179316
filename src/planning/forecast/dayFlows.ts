import { calendarDate, daysIn } from '@/src/design/calendarDays';
import { activeWallets } from '@/src/ledger/activeWallets';
import { isAmount, isMoney } from '@/src/ledger/money';
import type { Account, Transaction } from '@/src/ledger/records';
import { dayAt, dayLength } from '@/src/ledger/zoneDays';

/** What the entries of a day, or one of them, did to the wallets of a currency. */
export interface DayFlow {
  /** The change of the balance. */
  net: number;
  income: number;
  /** Without what came back as refunds, which may be more. */
  expense: number;
}

export interface LedgerDays {
  /** Of all wallets together, with what is dated later than now. */
  balance: number;
  /** By the day "YYYY-MM-DD", up to now. */
  flows: Map<string, DayFlow>;
  /** How many of the last 90 days, without today, have an income, an expense or a refund. */
  historyDays: number;
}

/** What somebody has recorded, and from where and when it is looked at. */
export interface Ledger {
  accounts: Account[];
  transactions: Transaction[];
  currency: string;
  timeZone: string;
  now: Date;
}

const historyLength = 90 * dayLength;
const nothing: DayFlow = { net: 0, income: 0, expense: 0 };

/** Cuts the ledger of one currency into days. One record that makes no sense fails it, also one of another wallet. */
export function ledgerDays({ accounts, transactions, currency, timeZone, now }: Ledger): LedgerDays {
  const active = activeWallets(accounts);
  if (new Set(active.map(({ id }) => id)).size < active.length) throw new Error('Invalid wallet scope');
  const own = active.filter(({ currencyCode }) => currencyCode === currency);
  const wallets = new Set(own.map(({ id }) => id));
  let balance = own.reduce((sum, { openingBalance }) => checked(sum + openingBalance), 0);

  const today = dayAt(now, timeZone);
  const flows = new Map<string, DayFlow>();
  const historyDays = new Set<string>();
  const seen = new Set<string>();
  for (const transaction of transactions) {
    const { id, amount, occurredAt, deletedAt } = transaction;
    if (deletedAt) continue;
    const time = Date.parse(occurredAt);
    if (seen.has(id) || Number.isNaN(time) || !isAmount(amount)) throw invalidRecord();
    seen.add(id);
    const flow = flowOf(transaction, wallets);
    if (!flow) continue;
    balance = checked(balance + flow.net);
    if (time > now.getTime()) continue;

    const day = dayAt(time, timeZone);
    const before = flows.get(day) ?? nothing;
    flows.set(day, {
      net: checked(before.net + flow.net),
      income: checked(before.income + flow.income),
      expense: checked(before.expense + flow.expense),
    });
    const tells = flow.income !== 0 || flow.expense !== 0;
    if (tells && day < today && time >= now.getTime() - historyLength) historyDays.add(day);
  }
  return { balance, flows, historyDays: historyDays.size };
}

/** Null when none of the wallets is touched. A transfer between two of them touches both. */
function flowOf(
  { kind, amount, accountId, destinationAccountId }: Transaction,
  wallets: Set<string>,
): DayFlow | null {
  const isOwn = (id: string | null) => Boolean(id && wallets.has(id));
  const own = isOwn(accountId);
  switch (kind) {
    case 'income':
      return own ? { net: amount, income: amount, expense: 0 } : null;
    case 'refund':
      return own ? { net: amount, income: 0, expense: -amount } : null;
    case 'expense':
      return own ? { net: -amount, income: 0, expense: amount } : null;
    case 'transfer': {
      const arrives = isOwn(destinationAccountId);
      return own || arrives ? { ...nothing, net: (arrives ? amount : 0) - (own ? amount : 0) } : null;
    }
    default:
      throw invalidRecord();
  }
}

const invalidRecord = () => new Error('Invalid forecast record');

/** The flow on each of these days of a month. Nothing happens on the days that a short month lacks. */
export function flowsOn(flows: LedgerDays['flows'], month: string, days: number[]): DayFlow[] {
  const length = daysIn(month);
  return days.map((day) => (day <= length && flows.get(calendarDate(month, day))) || nothing);
}

export function checked(amount: number): number {
  if (!isMoney(amount)) throw new Error('Forecast amount overflow');
  return amount;
}
