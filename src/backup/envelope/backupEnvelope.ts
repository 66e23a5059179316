import { decryptBytes, encryptBytes, fromBase64, toBase64 } from '@/src/platform/encryption';
import { deriveBackupKey } from './backupKey';
import { fromJsonBytes, toJsonBytes } from './jsonBytes';

export type BackupFormat = 'tandry-backup-v1' | 'tandry-guest-backup-v1';

/** The content of a backup file. All fields except `format` are base64. */
export interface BackupEnvelope {
  format: BackupFormat;
  salt: string;
  nonce: string;
  /** Shows whether the file was changed. */
  mac: string;
  ciphertext: string;
}

export const MIN_BACKUP_PASSWORD_LENGTH = 12;
export const MAX_BACKUP_BYTES = 100_000_000;
export const wrongFormatMessage = 'Định dạng bản sao không hợp lệ.';
export const wrongPasswordMessage = 'Sai mật khẩu hoặc bản sao đã hỏng.';

const authTagByteCount = 16;
/** Must be a multiple of three, because base64 encodes three bytes at a time. */
const bytesPerChunk = 750_000;

/** Keyboards can encode the same accented letter in different ways. */
const normalizePassword = (password: string) => password.normalize('NFC');

/** Encrypts the data. Returns the text of the backup file in several pieces. */
export async function sealBackupEnvelope(
  format: BackupFormat,
  payload: object,
  password: string,
  salt: Uint8Array,
  nonce: Uint8Array,
): Promise<string[]> {
  if (password.length < MIN_BACKUP_PASSWORD_LENGTH || salt.length !== 32 || nonce.length !== 12) {
    throw new Error('Thông số mã hóa bản sao không hợp lệ.');
  }
  const key = await deriveBackupKey(normalizePassword(password), salt);
  const encryptedBytes = await encryptBytes(key, nonce, toJsonBytes(payload));
  const envelope: BackupEnvelope = {
    format,
    salt: toBase64(salt),
    nonce: toBase64(nonce),
    mac: toBase64(encryptedBytes.subarray(-authTagByteCount)),
    ciphertext: '',
  };
  const jsonEnd = '"}';
  const fileTextPieces = [JSON.stringify(envelope).slice(0, -jsonEnd.length)];
  const ciphertextBytes = encryptedBytes.subarray(0, -authTagByteCount);
  for (let chunkStart = 0; chunkStart < ciphertextBytes.length; chunkStart += bytesPerChunk) {
    fileTextPieces.push(toBase64(ciphertextBytes.subarray(chunkStart, chunkStart + bytesPerChunk)));
  }
  fileTextPieces.push(jsonEnd);
  const totalLength = fileTextPieces.reduce((sum, piece) => sum + piece.length, 0);
  if (totalLength > MAX_BACKUP_BYTES) throw new Error('Bản sao vượt giới hạn 100 MB.');
  return fileTextPieces;
}

/** Decrypts a backup file. The caller must validate the result. */
export async function openBackupEnvelope(
  text: string,
  format: BackupFormat,
  password: string,
): Promise<unknown> {
  if (text.length > MAX_BACKUP_BYTES || !password) {
    throw new Error('Bản sao quá lớn hoặc chưa nhập mật khẩu.');
  }
  const { salt, nonce, tag, ciphertext } = readEnvelope(text, format);
  for (const passwordVariant of new Set([normalizePassword(password), password])) {
    const key = await deriveBackupKey(passwordVariant, salt);
    try {
      return fromJsonBytes(await decryptBytes(key, nonce, ciphertext, tag));
    } catch {
      // The next attempt uses the password without normalization, as older versions of the app did.
    }
  }
  throw new Error(wrongPasswordMessage);
}

function readEnvelope(text: string, format: BackupFormat) {
  const { salt, nonce, mac, ciphertext, format: actualFormat } = parseEnvelope(text) ?? {};
  const encodedFields = [salt, nonce, mac, ciphertext];
  if (actualFormat !== format || !encodedFields.every((field) => typeof field === 'string')) {
    throw new Error(wrongFormatMessage);
  }
  const ciphertextBase64 = ciphertext as string;
  const [saltBytes, nonceBytes, tag, lastCharacters] = [salt, nonce, mac, ciphertextBase64.slice(-4)].map(
    decodeBase64,
  );
  const isValidEnvelope =
    saltBytes?.length === 32 &&
    nonceBytes?.length === 12 &&
    tag?.length === authTagByteCount &&
    lastCharacters &&
    ciphertextBase64.length % 4 === 0;
  if (!isValidEnvelope) throw new Error('Bản sao không hợp lệ.');
  return { salt: saltBytes, nonce: nonceBytes, tag, ciphertext: ciphertextBase64 };
}

/** Parses the file without its encrypted data, because `JSON.parse` would need too much memory. */
function parseEnvelope(text: string): Record<string, unknown> | null {
  const ciphertextFieldMatch = /"ciphertext"\s*:\s*"/.exec(text);
  if (!ciphertextFieldMatch) return null;
  const ciphertextStart = ciphertextFieldMatch.index + ciphertextFieldMatch[0].length;
  const ciphertextEnd = text.indexOf('"', ciphertextStart);
  const ciphertextBase64 = text.slice(ciphertextStart, ciphertextEnd);
  try {
    return {
      ...JSON.parse(text.slice(0, ciphertextStart) + text.slice(ciphertextEnd)),
      // Some programs write "/" and "=" as escape sequences.
      ciphertext: ciphertextBase64.includes('\\') ? JSON.parse(`"${ciphertextBase64}"`) : ciphertextBase64,
    };
  } catch {
    return null;
  }
}

function decodeBase64(base64: unknown): Uint8Array | null {
  try {
    return fromBase64(base64 as string);
  } catch {
    return null;
  }
}
