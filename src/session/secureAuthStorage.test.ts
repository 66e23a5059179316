import { phone, wipePhone } from '@/testing/phone';
import { failSecrets } from '@/testing/platform/secrets';
import { secureAuthStorage } from './secureAuthStorage';

const { getItem, setItem, removeItem } = secureAuthStorage;

beforeEach(wipePhone);
afterEach(() => failSecrets(null));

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

test('a write that stops half-way reads back as nothing, never as old and new mixed', async () => {
  await setItem('session', 'old'.repeat(1000));
  failSecrets((call, key) => (call === 'set' && key === 'session.1' ? new Error('The phone is full') : null));
  await expect(setItem('session', 'new'.repeat(1000))).rejects.toThrow('The phone is full');
  failSecrets(null);
  expect(await getItem('session')).toBeNull();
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
