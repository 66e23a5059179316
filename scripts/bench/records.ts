import { applyGuestMutation } from '@/src/ledger/applyGuestMutation';
import { summarizeCurrencies } from '@/src/ledger/currencySummary';
import type { GuestMutation } from '@/src/ledger/guestMutation';
import { encryptText } from '@/src/platform/encryption';
import { createGuestFinanceStore } from '@/src/sync/guestFinanceStore';
import { readOfflineCache, writeOfflineCache } from '@/src/vault/offlineCache';
import { aFinanceDocument, aTransaction } from '@/testing/records';
import { wipePhone } from '@/testing/testPhone';

const finances = aFinanceDocument({ transactions: 10_000 });

/** Returns the median duration of several runs. The first run is ignored. */
async function measureMedian(run: () => unknown, runs = 15): Promise<string> {
  const times: number[] = [];
  for (let i = 0; i <= runs; i += 1) {
    const start = performance.now();
    await run();
    if (i > 0) times.push(performance.now() - start);
  }
  const median = times.sort((a, b) => a - b)[Math.floor(runs / 2)] ?? 0;
  return `${median.toFixed(1)} ms`;
}

const newTransaction = (): GuestMutation => ({
  type: 'transaction.upsert',
  value: aTransaction({ accountId: finances.accounts[0]!.id }),
});

/** Uses a new `resource` name for each call, so that all rows are written again. */
const writeToCache = (resource: string) => writeOfflineCache('bench', resource, finances.transactions);

export const benchmarks: { name: string; run(): Promise<string> }[] = [
  {
    name: '10,000 transactions: encrypt as one text, without writing',
    run: () => {
      const key = crypto.getRandomValues(new Uint8Array(32));
      const nonce = crypto.getRandomValues(new Uint8Array(12));
      return measureMedian(() => encryptText(key, nonce, JSON.stringify(finances.transactions), ''));
    },
  },
  {
    name: '10,000 transactions: write to the encrypted cache',
    run: () => {
      wipePhone();
      let resourceCount = 0;
      return measureMedian(() => writeToCache(`transactions-${++resourceCount}`));
    },
  },
  {
    name: '10,000 transactions: read from the encrypted cache',
    run: async () => {
      await writeToCache('transactions');
      return measureMedian(() => readOfflineCache('bench', 'transactions'));
    },
  },
  {
    name: '10,000 transactions: save one more in device-only mode',
    run: async () => {
      const store = createGuestFinanceStore(true);
      await store.load();
      await store.replace(finances);
      return measureMedian(() => store.commit(newTransaction()));
    },
  },
  {
    name: '10,000 transactions: apply the same change, without encrypting and writing',
    run: () => measureMedian(() => applyGuestMutation(finances, newTransaction(), new Date())),
  },
  {
    name: '10,000 transactions: calculate balances and monthly totals',
    run: () =>
      measureMedian(() =>
        summarizeCurrencies(finances.accounts, finances.transactions, '2026-03', 'Asia/Ho_Chi_Minh'),
      ),
  },
];
