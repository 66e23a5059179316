import * as database from '@/src/platform/database';
import * as encryption from '@/src/platform/encryption';
import * as files from '@/src/platform/files';
import * as secrets from '@/src/platform/secrets';
import { storageCases } from '@/testing/storageCases';
import { wipePhone } from '@/testing/testPhone';
import * as phoneSecrets from './secrets';

const mockItems = new Map<string, string>();
let mockWritesLeft = Number.POSITIVE_INFINITY;

// Imitates the phone's secure store. `mockWritesLeft` is the number of writes before the phone is turned off.
jest.mock('expo-secure-store', () => {
  const write = async (change: () => void) => {
    if (mockWritesLeft === 0) throw new Error('The phone was turned off.');
    mockWritesLeft -= 1;
    change();
  };
  return {
    getItemAsync: async (key: string) => mockItems.get(key) ?? null,
    setItemAsync: (key: string, value: string) =>
      write(() => {
        if (!/^[\w.-]+$/.test(key) || Buffer.byteLength(value) > 2048)
          throw new Error('The key or value is invalid.');
        mockItems.set(key, value);
      }),
    deleteItemAsync: (key: string) => write(() => mockItems.delete(key)),
  };
});

beforeEach(wipePhone);

test.each(storageCases)('the test storage works correctly: "$name"', async ({ run, expected }) => {
  expect(await run({ database, files, encryption, secrets })).toEqual(expected);
});

describe("saves secrets in the phone's secure store", () => {
  beforeEach(() => mockItems.clear());

  test.each(storageCases.filter(({ name }) => name.startsWith('secrets')))(
    'the secure store works correctly: "$name"',
    async ({ run, expected }) => {
      expect(await run({ database, files, encryption, secrets: phoneSecrets })).toEqual(expected);
      expect([...mockItems]).toEqual([['race', 'last']]);
    },
  );

  test('never returns a secret that was only partly saved', async () => {
    const [old, replacement] = ['o'.repeat(6000), 'r'.repeat(4000)];
    const seen = new Set<string | null>();
    for (let writes = 0; ; writes += 1) {
      await phoneSecrets.setSecret('key', old);
      mockWritesLeft = writes;
      const finished = await phoneSecrets.setSecret('key', replacement).then(
        () => true,
        () => false,
      );
      mockWritesLeft = Number.POSITIVE_INFINITY;
      seen.add(await phoneSecrets.getSecret('key'));
      if (finished) break;
    }
    expect(seen).toEqual(new Set([old, null, replacement]));
    await phoneSecrets.deleteSecret('key');
    expect(mockItems.size).toBe(0);
  });
});
