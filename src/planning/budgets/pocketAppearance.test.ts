import { defaultPocketAppearance, type PocketAppearance, pocketCapacity } from './pocketAppearance';
import { createPocketAppearanceStore } from './pocketAppearanceStore';

const look: PocketAppearance = { assetId: 'travel', tone: 'pocketMint' };
const looks = (count: number) => Object.fromEntries(Array.from({ length: count }, (_, n) => [`p${n}`, look]));
const kept = (pockets: object) => ({ version: 1, owner: 'lan', pockets });

/** A store over a map whose reads and writes take a moment. */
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

test('a pocket without a chosen look takes its art from the name and its paper from the id', () => {
  expect(defaultPocketAppearance('abc', '')).toEqual({ assetId: 'leisure', tone: 'pocketBlue' });
  expect(defaultPocketAppearance('abc', 'Cà phê')).toEqual({ assetId: 'cafe', tone: 'pocketBlue' });
  // Long enough for the sum to leave 32 bits.
  const long = defaultPocketAppearance('b0f7c1de-5c55-4a7e-9a57-6a1f0b6f2d11', '');
  expect(long).toEqual({ assetId: 'transport', tone: 'pocketMint' });
});

test('quick choices add up, and every listener of the owner hears of them', async () => {
  const { load, save, subscribe, files } = aStore();
  const heard: string[] = [];
  subscribe('lan', () => heard.push('first'));
  subscribe('lan', () => heard.push('second'));
  subscribe('minh', () => heard.push('minh'));
  const stop = subscribe('lan', () => heard.push('gone'));
  stop();

  await Promise.all([
    save('lan', 'food', look),
    save('lan', 'home', { ...look, tone: 'pocketCoral' }),
    save('lan', 'food', { ...look, assetId: 'cafe', extra: 1 } as PocketAppearance),
  ]);
  const chosen = { food: { assetId: 'cafe', tone: 'pocketMint' }, home: { ...look, tone: 'pocketCoral' } };
  expect(await load('lan')).toEqual(chosen);
  expect(files.get('lan')).toEqual(kept(chosen));
  expect(heard).toEqual(['first', 'second', 'first', 'second', 'first', 'second']);
});

test('a look follows its pocket to the id that the server gives it', async () => {
  const { follow, load, files } = aStore(kept({ here: look, food: look }));
  await follow('lan', new Map([['here', 'there']]));
  expect(await load('lan')).toEqual({ there: look, food: look });
  const written = files.get('lan');
  await follow('lan', new Map([['here', 'there']]));
  expect(files.get('lan')).toBe(written);
});

test.each([
  ['another owner’s looks', { ...kept({}), owner: 'minh' }, 'Invalid pocket preferences'],
  ['another version', { ...kept({}), version: 2 }, 'Invalid pocket preferences'],
  ['a list', kept([]), 'Invalid pocket preferences'],
  ['too many', kept(looks(pocketCapacity + 1)), 'Invalid pocket preferences'],
  ['a key that objects know', kept(JSON.parse('{"__proto__": {}}')), 'Invalid pocket ID'],
  ['a tone that is no paper', kept({ a: { ...look, tone: 'text' } }), 'Invalid pocket appearance'],
])('stored %s: nothing is read, and nothing written over it', async (_, stored, message) => {
  const { load, save, files } = aStore(stored);
  await expect(load('lan')).rejects.toThrow(message);
  await expect(save('lan', 'food', look)).rejects.toThrow(message);
  expect(files.get('lan')).toBe(stored);
});

test.each([
  [null, 'food', look, 'Missing preference owner'],
  ['lan', 'toString', look, 'Invalid pocket ID'],
  ['lan', 'a b', look, 'Invalid pocket ID'],
  ['lan', 'food', { ...look, assetId: '../x' }, 'Invalid pocket appearance'],
  ['lan', 'food', null, 'Invalid pocket appearance'],
  ['lan', 'one-more', look, 'Pocket preference capacity reached'],
])('owner %s, pocket %s, look %j: %s', async (owner, id, wanted, message) => {
  const { save, load } = aStore(kept(looks(pocketCapacity)));
  await expect(save(owner, id, wanted as PocketAppearance)).rejects.toThrow(message);
  await save('lan', 'p7', { ...look, tone: 'pocketLilac' });
  expect((await load('lan')).p7?.tone).toBe('pocketLilac');
});
