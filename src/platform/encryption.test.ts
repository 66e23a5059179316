import * as browser from '@/src/platform/encryption';
import * as phone from './encryption';
import { toUtf8 as utf8 } from './utf8';

const { fromBase64, pbkdf2Sha256, randomBytes, toBase64 } = browser;

/** How many zeros follow what was opened: 16 on Android 9 and older. */
let mockZeros = 0;

/** The phone's own cipher, as Expo hands it out on Android. */
jest.mock('expo-crypto', () => {
  const { createCipheriv, createDecipheriv } =
    jest.requireActual<typeof import('node:crypto')>('node:crypto');
  const bytesOf = (input: string | Uint8Array) =>
    typeof input === 'string' ? Buffer.from(input, 'base64') : input;
  const formatted = (bytes: Buffer, output?: string) =>
    output === 'base64' ? bytes.toString('base64') : new Uint8Array(bytes);
  const sealedData = (nonce: Uint8Array, sealed: Uint8Array) => ({
    nonce,
    sealed,
    combinedSize: nonce.length + sealed.length,
    combined: async (output?: string) => formatted(Buffer.concat([nonce, sealed]), output),
  });
  return {
    AESEncryptionKey: { import: async (key: Uint8Array) => key },
    AESSealedData: {
      fromParts: (nonce: Uint8Array, sealed: string, tag: number | Uint8Array) =>
        sealedData(nonce, Buffer.concat([bytesOf(sealed), typeof tag === 'number' ? bytesOf('') : tag])),
    },
    async aesEncryptAsync(
      plain: Uint8Array,
      key: Uint8Array,
      { nonce, additionalData = bytesOf('') }: { nonce: { bytes: Uint8Array }; additionalData?: Uint8Array },
    ) {
      const cipher = createCipheriv('aes-256-gcm', key, nonce.bytes).setAAD(additionalData);
      const sealed = [cipher.update(plain), cipher.final(), cipher.getAuthTag()];
      return sealedData(nonce.bytes, Buffer.concat(sealed));
    },
    async aesDecryptAsync(
      { nonce, sealed }: ReturnType<typeof sealedData>,
      key: Uint8Array,
      { additionalData = bytesOf(''), output }: { additionalData?: Uint8Array; output: string },
    ) {
      const cipher = createDecipheriv('aes-256-gcm', key, nonce).setAAD(additionalData);
      cipher.setAuthTag(sealed.subarray(-16));
      const plain = [cipher.update(sealed.subarray(0, -16)), cipher.final(), Buffer.alloc(mockZeros)];
      return formatted(Buffer.concat(plain), output);
    },
  };
});

test.each(['', 'Phở bò 45.000 ₫ 🍜', '\ufeff', '{"note":"\u0000\\n"}'])(
  'phone and browser seal %j alike, and open it',
  async (text) => {
    const [key, nonce] = [randomBytes(32), randomBytes(12)];
    const sealed = await phone.encryptText(key, nonce, text, 'Lan’s');
    expect(sealed).toBe(await browser.encryptText(key, nonce, text, 'Lan’s'));
    for (mockZeros of [0, 16]) expect(await phone.decryptText(key, nonce, sealed, 'Lan’s')).toBe(text);
    expect(await browser.decryptText(key, nonce, sealed, 'Lan’s')).toBe(text);
    await expect(phone.decryptText(key, nonce, sealed, 'Minh’s')).rejects.toThrow();
  },
);

test('phone and browser seal bytes alike, and open them', async () => {
  const [key, nonce, bytes] = [randomBytes(32), randomBytes(12), randomBytes(1000)];
  const sealed = await phone.encryptBytes(key, nonce, bytes);
  expect(sealed).toEqual(await browser.encryptBytes(key, nonce, bytes));
  const [content, tag] = [toBase64(sealed.subarray(0, -16)), sealed.subarray(-16)];
  for (const { decryptBytes } of [phone, browser]) {
    expect(await decryptBytes(key, nonce, content, tag)).toEqual(bytes);
    await expect(decryptBytes(key, nonce, content, randomBytes(16))).rejects.toThrow();
  }
});

// The phone's derivation is script, the browser's is its own: a backup of one must open on the other.
test.each([
  ['short', 'mật khẩu', 32, 1000, 32],
  ['longer than a block', 'x'.repeat(65), 60, 2, 32],
  ['more than one hash long', 'passwordPASSWORDpassword', 36, 4096, 40],
])('both key derivations agree: %s', async (_name, password, saltLength, rounds, length) => {
  const salt = randomBytes(saltLength);
  const derived = await phone.pbkdf2Sha256(utf8(password), salt, rounds, length);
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
