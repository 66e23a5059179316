import { atTheEnd, without } from '@/src/ledger/recordLists';
import type { Account } from '@/src/ledger/records';
import { readOfflineCache, writeOfflineCache } from '@/src/vault/offlineCache';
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
  expect(cell.read()).toEqual([bank]);
  await until(async () => (await cached())?.[0]?.id === 'bank');
});

test('changes made meanwhile stay, whatever arrives', async () => {
  const cell = openCell();
  const restored = cell.restore();
  cell.change((list) => atTheEnd(list, bank));
  await restored;
  expect(cell.read()).toEqual([cash, bank]);

  const [early, late] = [cell.ask(), cell.ask()];
  cell.change((list) => without(list, 'cash'));
  late([cash, bank, card]);
  early([cash]);
  expect(cell.read()).toEqual([bank, card]);
  await until(async () => (await cached())?.length === 2);
});

test('nothing is written for somebody of whom nothing is known', async () => {
  await createCachedCell<Account[]>('minh', 'accounts', []).restore();
  expect(await readOfflineCache('minh', 'accounts')).toBeNull();
});
