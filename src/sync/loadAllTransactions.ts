import type { Transaction } from '@/src/ledger/records';

const pageSize = 100;

interface Page {
  limit: number;
  offset: number;
  signal?: AbortSignal;
}

/** Every transaction of the server, page after page. A page that is not full is the last. */
export async function loadAllTransactions(
  fetchPage: (page: Page) => Promise<Transaction[]>,
  signal?: AbortSignal,
): Promise<Transaction[]> {
  const transactions: Transaction[] = [];
  for (;;) {
    refuseAborted(signal);
    const page = await fetchPage({ limit: pageSize, offset: transactions.length, signal });
    refuseAborted(signal);
    transactions.push(...page);
    if (page.length < pageSize) return transactions;
  }
}

function refuseAborted(signal?: AbortSignal): void {
  if (signal?.aborted) throw new Error('Transaction load aborted.');
}
