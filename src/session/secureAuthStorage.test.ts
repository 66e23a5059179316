/*
 * Checks that text saved in chunks of at most 1800 characters reads back whole, and that a crash
 * while saving or deleting leaves either the old state or the new one. The tests share the secrets
 * in testPhone, wiped before each test, and look at its keys directly to see which entries remain.
 */
import { crashAtEveryWrite } from '@/testing/crashAtEveryWrite';
import { testPhone, wipePhone } from '@/testing/testPhone';
import { secureAuthStorage } from './secureAuthStorage';

const { getItem, setItem, removeItem } = secureAuthStorage;

beforeEach(wipePhone);

test.each([
  ['an empty text', 0, 0],
  ['a text of one chunk', 1800, 1],
  ['a text of two chunks', 1801, 2],
])('stores and deletes %s', async (_, length, chunkCount) => {
  // These 4000 characters fill three chunks, so the next save also has to delete chunks that the
  // shorter text no longer uses.
  await setItem('sb:session', 'x'.repeat(4000));
  await setItem('sb:session', 'é'.repeat(length));
  expect(await getItem('sb:session')).toBe('é'.repeat(length));
  // The chunk count has its own key. An empty text therefore leaves one key and reads back as ''
  // rather than null.
  expect([...testPhone.secrets.keys()]).toHaveLength(chunkCount + 1);
  await removeItem('sb:session');
  expect(testPhone.secrets.size).toBe(0);
  expect(await getItem('sb:session')).toBeNull();
});

// The session is saved each time its token is renewed.
test.each([
  ['a short session', 400, 400],
  ['a long session', 2600, 2600],
  ['a session that becomes longer', 1700, 4000],
  ['a session that becomes shorter', 4000, 1700],
])('a crash while saving does not damage the stored session (%s)', async (_, ...lengths) => {
  // The old text consists of 0s and the renewed one of 1s, so a mix of chunks from both would
  // match neither.
  const [old, renewed] = lengths.map((length, index) => String(index).repeat(length)) as [string, string];
  await crashAtEveryWrite({
    start: async () => (await import('./secureAuthStorage')).secureAuthStorage,
    prepare: (storage) => storage.setItem('session', old),
    run: (storage) => storage.setItem('session', renewed),
    async check(storage, { isFinished }) {
      expect(isFinished ? [renewed] : [old, renewed]).toContain(await storage.getItem('session'));
      // Saving and deleting must also work on whatever the crash has left behind.
      await storage.setItem('session', 'the next');
      expect(await storage.getItem('session')).toBe('the next');
      await storage.removeItem('session');
      expect(await storage.getItem('session')).toBeNull();
    },
  });
});

test('a crash during the sign-out does not damage the stored session', async () => {
  const session = 'long'.repeat(1000);
  await crashAtEveryWrite({
    start: async () => (await import('./secureAuthStorage')).secureAuthStorage,
    prepare: (storage) => storage.setItem('session', session),
    run: (storage) => storage.removeItem('session'),
    check: async (storage, { isFinished }) =>
      expect(isFinished ? [null] : [session, null]).toContain(await storage.getItem('session')),
  });
});

test('waits until the session is saved before reading it', async () => {
  await setItem('session', 'old'.repeat(1000));
  // Not awaited, so the read is requested while the save is still running.
  const writing = setItem('session', 'new'.repeat(1000));
  expect(await getItem('session')).toBe('new'.repeat(1000));
  await writing;
});

test('reads a session that an older version of the app has stored', async () => {
  testPhone.secrets.set('session', 'whole');
  expect(await getItem('session')).toBe('whole');
  await setItem('session', 'new');
  expect(testPhone.secrets.has('session')).toBe(false);
});

// 101 is above the limit of 100 chunks, and the other two values aren't plain digits.
test.each(['101', '-1', 'many'])('ignores the stored session if it is damaged (%s)', async (count) => {
  testPhone.secrets.set('session.chunks', count);
  expect(await getItem('session')).toBeNull();
});
