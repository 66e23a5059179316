import { newestFirst, withoutRepeats } from '@/src/ledger/recordLists';
import type { Transaction } from '@/src/ledger/records';
import type { TandryApiClient } from '@/src/session/apiClient';

const pageSize = 100;

interface Page {
  limit: number;
  offset: number;
  signal?: AbortSignal;
}

type FetchPage = (page: Page & { ids?: string[] }) => Promise<Transaction[]>;

const triedTwice = <Reply>(ask: () => Promise<Reply>): Promise<Reply> => ask().catch(() => ask());

/** Every transaction of the server, page after page. A page that is not full is the last. */
export async function loadAllTransactions(
  fetchPage: (page: Page) => Promise<Transaction[]>,
  signal?: AbortSignal,
): Promise<Transaction[]> {
  const transactions: Transaction[] = [];
  for (;;) {
    refuseAborted(signal);
    const ask = () => fetchPage({ limit: pageSize, offset: transactions.length, signal });
    // One that fails must not cost all those that have come already.
    const page = await (transactions.length > 0 ? triedTwice(ask) : ask());
    refuseAborted(signal);
    transactions.push(...page);
    if (page.length < pageSize) return transactions;
  }
}

/**
 * The whole list, also when something changes between two pages. That moves the others: one of them may come with both
 * pages, or with none. So those that were there before, as `missingIn` tells, are asked for by their ids.
 */
export async function loadTransactionList(
  fetchPage: FetchPage,
  missingIn: (list: Transaction[]) => string[],
): Promise<Transaction[]> {
  const list = withoutRepeats(await loadAllTransactions(fetchPage));
  const missing = list.length < pageSize ? [] : missingIn(list).slice(0, pageSize);
  if (missing.length === 0) return list;
  return newestFirst([...list, ...(await fetchPage({ limit: pageSize, offset: 0, ids: missing }))]);
}

/**
 * Asks for these transactions alone, and gives the way to put them into a list: those that the server leaves out are gone.
 * Null when only the whole list will do, since they are too many, or the server answers with others.
 */
export async function loadSomeTransactions(
  fetchPage: FetchPage,
  ids: string[],
): Promise<((list: Transaction[]) => Transaction[]) | null> {
  if (ids.length > pageSize) return null;
  const told = await triedTwice(() => fetchPage({ limit: ids.length, offset: 0, ids }));
  if (!told.every(({ id }) => ids.includes(id))) return null;
  return (list) => {
    const news = new Map(told.map((transaction) => [transaction.id, transaction]));
    const kept = list.flatMap((old) => {
      const transaction = news.get(old.id);
      news.delete(old.id);
      if (!transaction) return ids.includes(old.id) ? [] : [old];
      return [transaction.version < old.version ? old : transaction];
    });
    return newestFirst([...news.values(), ...kept]);
  };
}

/** A transaction as the server has it now. */
export async function findServerTransaction(
  api: TandryApiClient,
  token: string,
  id: string,
  signal?: AbortSignal,
): Promise<Transaction | undefined> {
  const listed = await loadAllTransactions(async (page) => {
    const reply = await api.listTransactions<{ transactions: Transaction[] }>(token, { ...page, ids: [id] });
    return reply.transactions;
  }, signal);
  return listed.find((transaction) => transaction.id === id);
}

function refuseAborted(signal?: AbortSignal): void {
  if (signal?.aborted) throw new Error('Transaction load aborted.');
}
