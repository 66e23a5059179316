import * as browser from '@/src/platform/encryption';
import * as phone from './encryption';
import { toUtf8 as utf8 } from './utf8';

const { fromBase64, pbkdf2Sha256, randomBytes, toBase64 } = browser;

/** The number of zeros that are added to a decrypted text. Android 9 and older add 16. */
let mockTrailingZeros = 0;

/** Imitates Expo's encryption functions on Android. */
jest.mock('expo-crypto', () => {
  const { createCipheriv, createDecipheriv } =
    jest.requireActual<typeof import('node:crypto')>('node:crypto');
  const bytesOf = (input: string | Uint8Array) =>
    typeof input === 'string' ? Buffer.from(input, 'base64') : input;
  const toOutputFormat = (bytes: Buffer, output?: string) =>
    output === 'base64' ? bytes.toString('base64') : new Uint8Array(bytes);
  const createEncryptedData = (nonce: Uint8Array, encrypted: Uint8Array) => ({
    nonce,
    encrypted,
    combinedSize: nonce.length + encrypted.length,
    combined: async (output?: string) => toOutputFormat(Buffer.concat([nonce, encrypted]), output),
  });
  return {
    AESEncryptionKey: { import: async (key: Uint8Array) => key },
    AESSealedData: {
      fromParts: (nonce: Uint8Array, encrypted: string, tag: number | Uint8Array) =>
        createEncryptedData(
          nonce,
          Buffer.concat([bytesOf(encrypted), typeof tag === 'number' ? bytesOf('') : tag]),
        ),
    },
    async aesEncryptAsync(
      plaintext: Uint8Array,
      key: Uint8Array,
      { nonce, additionalData = bytesOf('') }: { nonce: { bytes: Uint8Array }; additionalData?: Uint8Array },
    ) {
      const cipher = createCipheriv('aes-256-gcm', key, nonce.bytes).setAAD(additionalData);
      const encrypted = [cipher.update(plaintext), cipher.final(), cipher.getAuthTag()];
      return createEncryptedData(nonce.bytes, Buffer.concat(encrypted));
    },
    async aesDecryptAsync(
      { nonce, encrypted }: ReturnType<typeof createEncryptedData>,
      key: Uint8Array,
      { additionalData = bytesOf(''), output }: { additionalData?: Uint8Array; output: string },
    ) {
      const cipher = createDecipheriv('aes-256-gcm', key, nonce).setAAD(additionalData);
      cipher.setAuthTag(encrypted.subarray(-16));
      const plaintext = [
        cipher.update(encrypted.subarray(0, -16)),
        cipher.final(),
        Buffer.alloc(mockTrailingZeros),
      ];
      return toOutputFormat(Buffer.concat(plaintext), output);
    },
  };
});

test.each(['', 'Phở bò 45.000 ₫ 🍜', '\ufeff', '{"note":"\u0000\\n"}'])(
  'phones and browsers encrypt text in the same way: %j',
  async (text) => {
    const [key, nonce] = [randomBytes(32), randomBytes(12)];
    const encrypted = await phone.encryptText(key, nonce, text, 'Lan’s');
    expect(encrypted).toBe(await browser.encryptText(key, nonce, text, 'Lan’s'));
    for (mockTrailingZeros of [0, 16])
      expect(await phone.decryptText(key, nonce, encrypted, 'Lan’s')).toBe(text);
    expect(await browser.decryptText(key, nonce, encrypted, 'Lan’s')).toBe(text);
    await expect(phone.decryptText(key, nonce, encrypted, 'Minh’s')).rejects.toThrow();
  },
);

test('phones and browsers encrypt files in the same way', async () => {
  const [key, nonce, bytes] = [randomBytes(32), randomBytes(12), randomBytes(1000)];
  const encrypted = await phone.encryptBytes(key, nonce, bytes);
  expect(encrypted).toEqual(await browser.encryptBytes(key, nonce, bytes));
  const [ciphertext, tag] = [toBase64(encrypted.subarray(0, -16)), encrypted.subarray(-16)];
  for (const { decryptBytes } of [phone, browser]) {
    expect(await decryptBytes(key, nonce, ciphertext, tag)).toEqual(bytes);
    await expect(decryptBytes(key, nonce, ciphertext, randomBytes(16))).rejects.toThrow();
  }
});

// Phones and browsers derive keys in different ways, but each must be able to open the other's backups.
test.each([
  ['short password', 'mật khẩu', 32, 1000, 32],
  ['long password', 'x'.repeat(65), 60, 2, 32],
  ['password with a long salt', 'passwordPASSWORDpassword', 36, 4096, 40],
])(
  'phones and browsers create the same encryption key from a %s',
  async (_name, password, saltLength, iterations, length) => {
    const salt = randomBytes(saltLength);
    const derivedKey = await phone.pbkdf2Sha256(utf8(password), salt, iterations, length);
    expect(derivedKey).toEqual(await pbkdf2Sha256(utf8(password), salt, iterations, length));
  },
);

test('converts data to base64 and back', () => {
  for (const length of [0, 1, 2, 3, 6_000, 6_001, 100_000]) {
    const bytes = Uint8Array.from({ length }, (_, i) => i * 7);
    expect(toBase64(bytes)).toBe(Buffer.from(bytes).toString('base64'));
    expect(Buffer.from(fromBase64(toBase64(bytes))).equals(bytes)).toBe(true);
  }
});

test.each(['AAA', 'AA=A', 'AA==AAAA', 'AA A', '*AAA', 'AAAA\n\n\n\n'])(
  'rejects invalid base64 text: %j',
  (text) => {
    expect(() => fromBase64(text)).toThrow();
  },
);
