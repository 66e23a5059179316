import { ownerDocument } from './ownerDocument';

interface Names {
  version: 1;
  names: string[];
}

function aStore() {
  const files = new Map<string, unknown>();
  const store = ownerDocument<Names>(
    {
      read: async (owner) => files.get(owner),
      write: async (owner, value) => void files.set(owner, value),
    },
    (stored) => {
      if (stored === undefined) return { version: 1, names: [] };
      if ((stored as Names).version !== 1) throw new Error('Unsupported names');
      return stored as Names;
    },
  );
  const add = (owner: string, name: string) =>
    store.change(owner, async ({ names }) => ({ version: 1, names: [...names, name] }));
  return { files, store, add };
}

test('quick changes build on each other, a failed one holds up nobody, and a load waits for them', async () => {
  const { store, add } = aStore();
  const broken = store.change('lan', () => {
    throw new Error('no');
  });
  const changes = [add('lan', 'a'), add('lan', 'b'), add('minh', 'c')];
  expect((await store.load('lan')).names).toEqual(['a', 'b']);
  await expect(broken).rejects.toThrow('no');
  expect((await Promise.all(changes)).map(({ names }) => names)).toEqual([['a'], ['a', 'b'], ['c']]);
});

test('what cannot be read is never written over', async () => {
  const { files, store, add } = aStore();
  files.set('lan', { version: 2 });
  await expect(add('lan', 'a')).rejects.toThrow('Unsupported names');
  await expect(store.load('lan')).rejects.toThrow('Unsupported names');
  expect(files.get('lan')).toEqual({ version: 2 });

  await add('minh', 'a');
  const wrong = store.change('minh', () => ({ version: 3, names: [] }) as unknown as Names);
  await expect(wrong).rejects.toThrow('Unsupported names');
  expect(files.get('minh')).toEqual({ version: 1, names: ['a'] });
});

test('a turn may write twice and wait in between, and nobody else comes in', async () => {
  const { store, add } = aStore();
  const turn = store.inTurn('lan', async ({ read, write }) => {
    await write({ version: 1, names: ['a'] });
    await new Promise((resolve) => setTimeout(resolve, 5));
    const { names } = await read();
    return write({ version: 1, names: [...names, 'b'] });
  });
  await add('lan', 'c');
  expect((await turn).names).toEqual(['a', 'b']);
  expect((await store.load('lan')).names).toEqual(['a', 'b', 'c']);
});

test('listeners hear of each stored change of their owner, and may read in answer', async () => {
  const { store, add } = aStore();
  const heard: Promise<Names>[] = [];
  store.subscribe('lan', () => {
    throw new Error('not my problem');
  });
  const stop = store.subscribe('lan', () => heard.push(store.load('lan')));
  await add('lan', 'a');
  await add('minh', 'b');
  await store.change('lan', (same) => same);
  stop();
  await add('lan', 'c');
  expect((await Promise.all(heard)).map(({ names }) => names.length)).toEqual([1]);
});
