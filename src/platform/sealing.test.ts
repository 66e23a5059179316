import { fromBase64, pbkdf2Sha256, randomBytes, toBase64 } from '@/src/platform/sealing';
import { pbkdf2InSlices } from './pbkdf2';

const utf8 = (text: string) => new TextEncoder().encode(text);

// The phone's derivation is script, the browser's is its own: a backup of one must open on the other.
test.each([
  ['short', 'mật khẩu', 32, 1000, 32],
  ['longer than a block', 'x'.repeat(65), 60, 2, 32],
  ['more than one hash long', 'passwordPASSWORDpassword', 36, 4096, 40],
])('both key derivations agree: %s', async (_name, password, saltLength, rounds, length) => {
  const salt = randomBytes(saltLength);
  const derived = await pbkdf2InSlices(utf8(password), salt, rounds, length);
  expect(derived).toEqual(await pbkdf2Sha256(utf8(password), salt, rounds, length));
});

test('base64 there and back, of any length', () => {
  for (const length of [0, 1, 2, 3, 6_000, 6_001, 100_000]) {
    const bytes = Uint8Array.from({ length }, (_, i) => i * 7);
    expect(toBase64(bytes)).toBe(Buffer.from(bytes).toString('base64'));
    expect(Buffer.from(fromBase64(toBase64(bytes))).equals(bytes)).toBe(true);
  }
});

test.each(['AAA', 'AA=A', 'AA==AAAA', 'AA A', '*AAA', 'AAAA\n\n\n\n'])('%j is not base64', (text) => {
  expect(() => fromBase64(text)).toThrow();
});
