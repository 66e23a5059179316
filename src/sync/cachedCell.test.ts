import { atTheEnd, without } from '@/src/ledger/recordLists';
import type { Account } from '@/src/ledger/records';
import { readOfflineCache, writeOfflineCache } from '@/src/vault/offlineCache';
import { failDatabase } from '@/testing/platform/database';
import { anAccount } from '@/testing/records';
import { until } from '@/testing/until';
import { createCachedCell } from './cachedCell';

const [cash, bank, card] = [anAccount({ id: 'cash' }), anAccount({ id: 'bank' }), anAccount({ id: 'card' })];
const openCell = () => createCachedCell<Account[]>('lan', 'accounts', []);
const cached = async () => (await readOfflineCache<Account[]>('lan', 'accounts'))?.value;

beforeEach(() => writeOfflineCache('lan', 'accounts', [cash]));

test('what the device has kept never hides an answer of the server', async () => {
  const cell = openCell();
  const restored = cell.restore();
  cell.ask()([bank]);
  await restored;
  expect(cell.read()).toEqual({ value: [bank], known: true });
  await until(async () => (await cached())?.[0]?.id === 'bank');
});

test('changes made meanwhile stay, whatever arrives', async () => {
  const cell = openCell();
  const restored = cell.restore();
  cell.change((list) => atTheEnd(list, bank));
  await restored;
  expect(cell.read().value).toEqual([cash, bank]);

  const [early, late] = [cell.ask(), cell.ask()];
  cell.change((list) => without(list, 'cash'));
  late([cash, bank, card]);
  early([cash]);
  expect(cell.read().value).toEqual([bank, card]);
  await until(async () => (await cached())?.length === 2);
});

test('a part that was asked for before the whole list says nothing against that', async () => {
  const cell = openCell();
  await cell.restore();
  const [part, all] = [cell.askForPart(), cell.ask()];
  // Another phone deletes the bank in between.
  part((list) => atTheEnd(list, bank));
  all([cash]);
  expect(cell.read().value).toEqual([cash]);
  const [slow, news] = [cell.ask(), cell.askForPart()];
  news((list) => atTheEnd(list, card));
  slow([cash]);
  expect(cell.read().value).toEqual([cash, card]);
  await cell.keep();
});

test('an answer without the list in it changes nothing', async () => {
  const cell = openCell();
  await cell.restore();
  expect(() => cell.ask()(undefined as never)).toThrow('Unreadable answer');
  expect(cell.read().value).toEqual([cash]);
});

test('what is made here alone does not make a list known, and is not kept as one', async () => {
  const cell = createCachedCell<Account[]>('minh', 'accounts', []);
  await cell.restore();
  cell.change((list) => atTheEnd(list, cash));
  await cell.keep();
  expect(cell.read()).toEqual({ value: [cash], known: false });
  expect(await readOfflineCache('minh', 'accounts')).toBeNull();
  cell.ask()([]);
  expect(cell.read().known).toBe(true);
});

test('whoever has to know hears whether the device could keep it, and the next time tries again', async () => {
  const cell = openCell();
  await cell.restore();
  failDatabase((sql) => (sql.includes('INTO cached_resources') ? new Error('disk full') : null));
  cell.ask()([bank]);
  await expect(cell.keep()).rejects.toThrow('disk full');
  failDatabase(null);
  await cell.keep();
  expect(await cached()).toEqual([bank]);
});
