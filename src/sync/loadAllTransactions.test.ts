import { aTransaction } from '@/testing/records';
import { loadAllTransactions, loadTransactionList } from './loadAllTransactions';

const all = Array.from({ length: 200 }, () => aTransaction());

test.each([
  [0, [0]],
  [199, [0, 100]],
  [200, [0, 100, 200]],
])('%i transactions come in pages from %j', async (count, offsets) => {
  const asked: number[] = [];
  const loaded = await loadAllTransactions(async ({ limit, offset }) => {
    asked.push(offset);
    return all.slice(0, count).slice(offset, offset + limit);
  });
  expect(loaded).toEqual(all.slice(0, count));
  expect(asked).toEqual(offsets);
});

test('given up in the middle of a page, nothing is half loaded', async () => {
  const leaving = new AbortController();
  const load = loadAllTransactions(async ({ signal }) => {
    leaving.abort();
    return signal?.aborted ? [] : all;
  }, leaving.signal);
  await expect(load).rejects.toThrow('Transaction load aborted.');
});

test('an entry that slips to a page that was read already is still on the list', async () => {
  const entries = Array.from({ length: 150 }, (_, at) =>
    aTransaction({ id: `${at}`, occurredAt: new Date(1e12 - at).toISOString() }),
  );
  const before = entries.map(({ id }) => id);
  const loaded = await loadTransactionList(
    async ({ limit, offset, ids = before }) => {
      const page = entries.filter(({ id }) => ids.includes(id)).slice(offset, offset + limit);
      // Somebody archives the first one right after it was read.
      if (offset === 0 && entries.length === 150) entries.shift();
      return page;
    },
    (list) => before.filter((id) => !list.some((entry) => entry.id === id)),
  );
  expect(loaded.map(({ id }) => id)).toEqual(before);
});
