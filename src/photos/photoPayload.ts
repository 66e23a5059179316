import { toBase64 } from '@/src/platform/encryption';

export const MAX_PHOTO_BYTES = 10 * 1024 * 1024;

const photoTypes = ['image/jpeg', 'image/png', 'image/webp'] as const;
export type PhotoType = (typeof photoTypes)[number];

/** An unencrypted photo. */
export interface PhotoPayload {
  mime: PhotoType;
  /** The photo's data as base64 text. */
  base64: string;
}

/** Detects the image type, such as JPEG. Returns null if the type isn't supported. */
export function detectPhotoType(bytes: Uint8Array): PhotoType | null {
  const firstCharacters = String.fromCharCode(...bytes.subarray(0, 12));
  if (firstCharacters.startsWith('\xff\xd8\xff')) return 'image/jpeg';
  if (firstCharacters.startsWith('\x89PNG\r\n\x1a\n')) return 'image/png';
  return /^RIFF.{4}WEBP$/s.test(firstCharacters) ? 'image/webp' : null;
}

export const createPhotoPayload = (mime: PhotoType, bytes: Uint8Array): PhotoPayload => ({
  mime,
  base64: toBase64(bytes),
});

/** Returns the photo unchanged, or throws if it is invalid or too large. */
export function validatePhoto(value: unknown): PhotoPayload {
  const { mime, base64 } = (value ?? {}) as Partial<PhotoPayload>;
  const bytes = photoTypes.includes(mime!) ? getDecodedByteCount(base64) : 0;
  if (bytes < 1 || bytes > MAX_PHOTO_BYTES) throw new Error('Ảnh không hợp lệ hoặc vượt giới hạn 10 MB.');
  return value as PhotoPayload;
}

/** Returns the size of the decoded data in bytes, or 0 if the text isn't valid base64. */
function getDecodedByteCount(base64: unknown): number {
  const maxBase64Length = 4 * Math.ceil(MAX_PHOTO_BYTES / 3);
  if (typeof base64 !== 'string' || base64.length % 4 !== 0 || base64.length > maxBase64Length) return 0;
  // Finds the first character that isn't a base64 letter or digit.
  const paddingStart = base64.search(/[^A-Za-z0-9+/]/);
  const base64Padding = paddingStart < 0 ? '' : base64.slice(paddingStart);
  return ['', '=', '=='].includes(base64Padding) ? (base64.length / 4) * 3 - base64Padding.length : 0;
}

const minFreeBytes = 1024 * 1024;

/** Throws an error if the device has too little free space to save the photo. */
export function requirePhotoWriteSpace(freeBytes: number, neededBytes: number): void {
  const hasValidByteCounts = [freeBytes, neededBytes].every(
    (bytes) => Number.isSafeInteger(bytes) && bytes >= 0,
  );
  if (hasValidByteCounts && freeBytes - neededBytes >= minFreeBytes) return;
  const diskFullMessage = 'Không đủ dung lượng để mở hoặc lưu ảnh. Hãy giải phóng dung lượng rồi thử lại.';
  throw Object.assign(new Error(diskFullMessage), { code: 'ENOSPC' });
}
