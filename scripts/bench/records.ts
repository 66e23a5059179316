import { applyGuestMutation } from '@/src/ledger/applyGuestMutation';
import { summarizeCurrencies } from '@/src/ledger/currencySummary';
import type { GuestMutation } from '@/src/ledger/guestMutation';
import { encryptText } from '@/src/platform/encryption';
import { createGuestFinanceStore } from '@/src/sync/guestFinanceStore';
import { readOfflineCache, writeOfflineCache } from '@/src/vault/offlineCache';
import { aFinanceDocument, aTransaction } from '@/testing/records';
import { wipePhone } from '@/testing/testPhone';

const document = aFinanceDocument({ transactions: 10_000 });

/** The middle of several runs, after one to warm up. */
async function time(run: () => unknown, runs = 15): Promise<string> {
  const times: number[] = [];
  for (let i = 0; i <= runs; i += 1) {
    const start = performance.now();
    await run();
    if (i > 0) times.push(performance.now() - start);
  }
  const middle = times.sort((a, b) => a - b)[Math.floor(runs / 2)] ?? 0;
  return `${middle.toFixed(1)} ms`;
}

const change = (): GuestMutation => ({
  type: 'transaction.upsert',
  value: aTransaction({ accountId: document.accounts[0]!.id }),
});

/** Under a name that is new, all of them are written. */
const write = (resource: string) => writeOfflineCache('bench', resource, document.transactions);

export const rows: { name: string; run(): Promise<string> }[] = [
  {
    name: '10,000 transactions: sealed as one text, without writing it',
    run: () => {
      const key = crypto.getRandomValues(new Uint8Array(32));
      const nonce = crypto.getRandomValues(new Uint8Array(12));
      return time(() => encryptText(key, nonce, JSON.stringify(document.transactions), ''));
    },
  },
  {
    name: '10,000 transactions: written to the sealed cache',
    run: () => {
      wipePhone();
      let count = 0;
      return time(() => write(`transactions-${++count}`));
    },
  },
  {
    name: '10,000 transactions: read from the sealed cache',
    run: async () => {
      await write('transactions');
      return time(() => readOfflineCache('bench', 'transactions'));
    },
  },
  {
    name: 'one device-only change in a document of 10,000 transactions',
    run: async () => {
      const store = createGuestFinanceStore(true);
      await store.load();
      await store.replace(document);
      return time(() => store.commit(change()));
    },
  },
  {
    name: 'of which the rules, without sealing and writing',
    run: () => time(() => applyGuestMutation(document, change(), new Date())),
  },
  {
    name: '10,000 transactions: balances and the totals of a month',
    run: () =>
      time(() =>
        summarizeCurrencies(document.accounts, document.transactions, '2026-03', 'Asia/Ho_Chi_Minh'),
      ),
  },
];
