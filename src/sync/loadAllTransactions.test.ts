import { aTransaction } from '@/testing/records';
import { loadAllTransactions, loadSomeTransactions, loadTransactionList } from './loadAllTransactions';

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

test('a page that fails is asked for again, unless it is the first', async () => {
  const asked: number[] = [];
  const load = (failing: number) =>
    loadAllTransactions(async ({ limit, offset }) => {
      asked.push(offset);
      if (offset === failing && asked.filter((other) => other === offset).length === 1)
        throw new Error('500');
      return all.slice(offset, offset + limit);
    });
  expect(await load(100)).toEqual(all);
  expect(asked.splice(0)).toEqual([0, 100, 100, 200]);
  await expect(load(0)).rejects.toThrow('500');
  expect(asked).toEqual([0]);
});

test.each([
  ['the server answers with others', ['a', 'b'], 1],
  ['they are too many', all.map(({ id }) => id), 0],
])('the whole list has to be loaded when %s', async (_why, ids, requests) => {
  const fetchPage = jest.fn(async () => all.slice(0, 2));
  expect(await loadSomeTransactions(fetchPage, ids)).toBeNull();
  expect(fetchPage).toHaveBeenCalledTimes(requests);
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
