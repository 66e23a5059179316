import { fromBase64, openText, sealText, toBase64 } from '@/src/platform/sealing';
import { deriveBackupKey } from './backupKey';

export type BackupFormat = 'tandry-backup-v1' | 'tandry-guest-backup-v1';

/** The whole content of a backup file, as JSON. All but the format is base64. */
export interface BackupEnvelope {
  format: BackupFormat;
  salt: string;
  nonce: string;
  /** The tag that tells whether anything was changed. */
  mac: string;
  ciphertext: string;
}

export const MIN_BACKUP_PASSWORD = 12;
export const MAX_BACKUP_SIZE = 100_000_000;
export const otherFormat = 'Định dạng bản sao không hợp lệ.';
export const wrongPassword = 'Sai mật khẩu hoặc bản sao đã hỏng.';

const tagLength = 16;

/**
 * Some keyboards write an accent as a letter of its own, and nobody sees the difference. The key comes from the composed
 * form, so that the next keyboard opens the file too.
 */
const composed = (password: string) => password.normalize('NFC');

export async function sealBackupEnvelope(
  format: BackupFormat,
  payload: object,
  password: string,
  salt: Uint8Array,
  nonce: Uint8Array,
): Promise<string> {
  if (password.length < MIN_BACKUP_PASSWORD || salt.length !== 32 || nonce.length !== 12) {
    throw new Error('Thông số mã hóa bản sao không hợp lệ.');
  }
  // The key is made on another thread while the text is put together.
  const key = deriveBackupKey(composed(password), salt);
  const plain = JSON.stringify(payload);
  const sealed = await sealText(await key, nonce, plain, '');
  // The tag is the end of a text of up to 100 MB: only its last letters are taken apart, 18 bytes at most.
  const end = fromBase64(sealed.slice(-24));
  const envelope: BackupEnvelope = {
    format,
    salt: toBase64(salt),
    nonce: toBase64(nonce),
    mac: toBase64(end.subarray(-tagLength)),
    ciphertext: '',
  };
  // The rest goes in as it is: base64 has nothing that JSON would look for letter by letter.
  const head = JSON.stringify(envelope).slice(0, -'"}'.length);
  const text = `${head}${sealed.slice(0, -24)}${toBase64(end.subarray(0, -tagLength))}"}`;
  if (text.length > MAX_BACKUP_SIZE) throw new Error('Bản sao vượt giới hạn 100 MB.');
  return text;
}

/** Gives what was sealed, not yet checked. */
export async function openBackupEnvelope(
  text: string,
  format: BackupFormat,
  password: string,
): Promise<unknown> {
  if (text.length > MAX_BACKUP_SIZE || !password) {
    throw new Error('Bản sao quá lớn hoặc chưa nhập mật khẩu.');
  }
  const { salt, nonce, sealed } = readEnvelope(text, format);
  for (const typed of new Set([composed(password), password])) {
    const key = await deriveBackupKey(typed, salt);
    try {
      return JSON.parse(await openText(key, nonce, sealed, ''));
    } catch {
      // Files of older versions were sealed with the password as it was typed.
    }
  }
  throw new Error(wrongPassword);
}

function readEnvelope(text: string, format: BackupFormat) {
  const { salt, nonce, mac, ciphertext, format: found } = parse(text) ?? {};
  const fields = [salt, nonce, mac, ciphertext];
  if (found !== format || !fields.every((field) => typeof field === 'string')) {
    throw new Error(otherFormat);
  }
  const content = ciphertext as string;
  const [saltBytes, nonceBytes, tag, end] = [salt, nonce, mac, content.slice(-4)].map(decode);
  const isWhole =
    saltBytes?.length === 32 &&
    nonceBytes?.length === 12 &&
    tag?.length === tagLength &&
    end &&
    content.length % 4 === 0;
  if (!isWhole) throw new Error('Bản sao không hợp lệ.');
  const sealed = content.slice(0, -4) + toBase64(Uint8Array.of(...end, ...tag));
  return { salt: saltBytes, nonce: nonceBytes, sealed };
}

function parse(text: string): Record<string, unknown> | null {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

function decode(base64: unknown): Uint8Array | null {
  try {
    return fromBase64(base64 as string);
  } catch {
    return null;
  }
}
