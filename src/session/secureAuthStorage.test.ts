import { stopAtEveryStep } from '@/testing/crashAtEveryWrite';
import { phone, wipePhone } from '@/testing/testPhone';
import { secureAuthStorage } from './secureAuthStorage';

const { getItem, setItem, removeItem } = secureAuthStorage;

beforeEach(wipePhone);

test.each([
  ['nothing', 0, 0],
  ['one full piece', 1800, 1],
  ['one character more', 1801, 2],
])('%s comes back as it was', async (_, length, pieces) => {
  await setItem('sb:session', 'x'.repeat(4000));
  await setItem('sb:session', 'é'.repeat(length));
  expect(await getItem('sb:session')).toBe('é'.repeat(length));
  expect([...phone.secrets.keys()]).toHaveLength(pieces + 1);
  await removeItem('sb:session');
  expect(phone.secrets.size).toBe(0);
  expect(await getItem('sb:session')).toBeNull();
});

// Each renewal writes the session down, at any start of the app and once an hour.
test.each([
  ['a short session', 400, 400],
  ['a long session', 2600, 2600],
  ['a session that grows', 1700, 4000],
  ['a session that shrinks', 4000, 1700],
])(
  '%s is there when the app ends at any moment of a write, and gone after a sign-out',
  async (_, ...lengths) => {
    const [old, renewed] = lengths.map((length, index) => String(index).repeat(length)) as [string, string];
    await stopAtEveryStep({
      start: async () => (await import('./secureAuthStorage')).secureAuthStorage,
      before: (storage) => storage.setItem('session', old),
      work: (storage) => storage.setItem('session', renewed),
      async after(storage, { finished }) {
        expect(finished ? [renewed] : [old, renewed]).toContain(await storage.getItem('session'));
        await storage.setItem('session', 'the next');
        expect(await storage.getItem('session')).toBe('the next');
        await storage.removeItem('session');
        expect(await storage.getItem('session')).toBeNull();
      },
    });
  },
);

test('a sign-out that is cut short leaves the session, or nothing', async () => {
  const session = 'long'.repeat(1000);
  await stopAtEveryStep({
    start: async () => (await import('./secureAuthStorage')).secureAuthStorage,
    before: (storage) => storage.setItem('session', session),
    work: (storage) => storage.removeItem('session'),
    after: async (storage, { finished }) =>
      expect(finished ? [null] : [session, null]).toContain(await storage.getItem('session')),
  });
});

test('a reader waits for the writer before it', async () => {
  await setItem('session', 'old'.repeat(1000));
  const writing = setItem('session', 'new'.repeat(1000));
  expect(await getItem('session')).toBe('new'.repeat(1000));
  await writing;
});

test('a value from an early installation is read until the next write', async () => {
  phone.secrets.set('session', 'whole');
  expect(await getItem('session')).toBe('whole');
  await setItem('session', 'new');
  expect(phone.secrets.has('session')).toBe(false);
});

test.each(['101', '-1', 'many'])('a count of %s is no session', async (count) => {
  phone.secrets.set('session.chunks', count);
  expect(await getItem('session')).toBeNull();
});
