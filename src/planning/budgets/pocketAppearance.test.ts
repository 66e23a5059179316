import { defaultPocketAppearance, maxStoredAppearances, type PocketAppearance } from './pocketAppearance';
import { createPocketAppearanceStore } from './pocketAppearanceStore';

const appearance: PocketAppearance = { assetId: 'travel', tone: 'pocketMint' };
const appearances = (count: number) =>
  Object.fromEntries(Array.from({ length: count }, (_, n) => [`p${n}`, appearance]));
const documentWith = (pockets: object) => ({ version: 1, owner: 'lan', pockets });

/** Creates a store that saves its data with a short delay. */
function aStore(stored: unknown = undefined) {
  const files = new Map<string, unknown>([['lan', stored]]);
  const store = createPocketAppearanceStore({
    read: async (owner) => files.get(owner),
    write: async (owner, document) => {
      await new Promise((resolve) => setTimeout(resolve, 2));
      files.set(owner, structuredClone(document));
    },
  });
  return { ...store, files };
}

test('chooses a default picture and color for a budget', () => {
  expect(defaultPocketAppearance('abc', '')).toEqual({ assetId: 'leisure', tone: 'pocketBlue' });
  expect(defaultPocketAppearance('abc', 'Cà phê')).toEqual({ assetId: 'cafe', tone: 'pocketBlue' });
  // The hash of this long id exceeds 32 bits.
  const appearanceOfLongId = defaultPocketAppearance('b0f7c1de-5c55-4a7e-9a57-6a1f0b6f2d11', '');
  expect(appearanceOfLongId).toEqual({ assetId: 'transport', tone: 'pocketMint' });
});

test('saves all budget pictures that are changed at the same time', async () => {
  const { load, save, subscribe, files } = aStore();
  const notified: string[] = [];
  subscribe('lan', () => notified.push('first'));
  subscribe('lan', () => notified.push('second'));
  subscribe('minh', () => notified.push('minh'));
  const unsubscribe = subscribe('lan', () => notified.push('gone'));
  unsubscribe();

  await Promise.all([
    save('lan', 'food', appearance),
    save('lan', 'home', { ...appearance, tone: 'pocketCoral' }),
    save('lan', 'food', { ...appearance, assetId: 'cafe', extra: 1 } as PocketAppearance),
  ]);
  const saved = {
    food: { assetId: 'cafe', tone: 'pocketMint' },
    home: { ...appearance, tone: 'pocketCoral' },
  };
  expect(await load('lan')).toEqual(saved);
  expect(files.get('lan')).toEqual(documentWith(saved));
  expect(notified).toEqual(['first', 'second', 'first', 'second', 'first', 'second']);
});

test('keeps the picture of a budget when its id changes', async () => {
  const { updateIds, load, files } = aStore(documentWith({ here: appearance, food: appearance }));
  await updateIds('lan', new Map([['here', 'there']]));
  expect(await load('lan')).toEqual({ there: appearance, food: appearance });
  const written = files.get('lan');
  await updateIds('lan', new Map([['here', 'there']]));
  expect(files.get('lan')).toBe(written);
});

test.each([
  ['another owner', { ...documentWith({}), owner: 'minh' }, 'Invalid pocket preferences'],
  ['an unknown version', { ...documentWith({}), version: 2 }, 'Invalid pocket preferences'],
  ['an array instead of an object', documentWith([]), 'Invalid pocket preferences'],
  ['too many pictures', documentWith(appearances(maxStoredAppearances + 1)), 'Invalid pocket preferences'],
  ['the reserved budget id "__proto__"', documentWith(JSON.parse('{"__proto__": {}}')), 'Invalid pocket ID'],
  ['an unknown color', documentWith({ a: { ...appearance, tone: 'text' } }), 'Invalid pocket appearance'],
])('doesn’t load invalid budget pictures: %s', async (_, stored, message) => {
  const { load, save, files } = aStore(stored);
  await expect(load('lan')).rejects.toThrow(message);
  await expect(save('lan', 'food', appearance)).rejects.toThrow(message);
  expect(files.get('lan')).toBe(stored);
});

test.each([
  ['a missing owner', null, 'food', appearance, 'Missing preference owner'],
  ['the reserved budget id "toString"', 'lan', 'toString', appearance, 'Invalid pocket ID'],
  ['a space in the budget id', 'lan', 'a b', appearance, 'Invalid pocket ID'],
  ['an invalid picture', 'lan', 'food', { ...appearance, assetId: '../x' }, 'Invalid pocket appearance'],
  ['a missing picture', 'lan', 'food', null, 'Invalid pocket appearance'],
  ['too many pictures', 'lan', 'one-more', appearance, 'Pocket preference capacity reached'],
])('doesn’t save an invalid budget picture: %s', async (_, owner, id, newAppearance, message) => {
  const { save, load } = aStore(documentWith(appearances(maxStoredAppearances)));
  await expect(save(owner, id, newAppearance as PocketAppearance)).rejects.toThrow(message);
  await save('lan', 'p7', { ...appearance, tone: 'pocketLilac' });
  expect((await load('lan')).p7?.tone).toBe('pocketLilac');
});
