import { aTransaction } from '@/testing/records';
import { loadAllTransactions } from './loadAllTransactions';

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
