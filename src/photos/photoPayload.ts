import { toBase64 } from '@/src/platform/encryption';

export const MAX_PHOTO_BYTES = 10 * 1024 * 1024;

const photoTypes = ['image/jpeg', 'image/png', 'image/webp'] as const;
export type PhotoType = (typeof photoTypes)[number];

/** A photo as it is before sealing. */
export interface PhotoPayload {
  mime: PhotoType;
  /** Standard base64 with padding. */
  base64: string;
}

/** What the first bytes of a photo say that it is; null when it is nothing that we know. */
export function photoTypeOf(bytes: Uint8Array): PhotoType | null {
  const start = String.fromCharCode(...bytes.subarray(0, 12));
  if (start.startsWith('\xff\xd8\xff')) return 'image/jpeg';
  if (start.startsWith('\x89PNG\r\n\x1a\n')) return 'image/png';
  return /^RIFF.{4}WEBP$/s.test(start) ? 'image/webp' : null;
}

export const photoPayload = (mime: PhotoType, bytes: Uint8Array): PhotoPayload => ({
  mime,
  base64: toBase64(bytes),
});

/** Gives the photo back, or says that it is none. */
export function validatePhoto(value: unknown): PhotoPayload {
  const { mime, base64 } = (value ?? {}) as Partial<PhotoPayload>;
  const bytes = photoTypes.includes(mime!) ? byteCount(base64) : 0;
  if (bytes < 1 || bytes > MAX_PHOTO_BYTES) throw new Error('Ảnh không hợp lệ hoặc vượt giới hạn 10 MB.');
  return value as PhotoPayload;
}

/** How many bytes the text stands for; none when it isn't base64. */
function byteCount(base64: unknown): number {
  const longest = 4 * Math.ceil(MAX_PHOTO_BYTES / 3);
  if (typeof base64 !== 'string' || base64.length % 4 !== 0 || base64.length > longest) return 0;
  // Looks for the first letter that is none: a pattern for the whole would remember every step of 14 million.
  const end = base64.search(/[^A-Za-z0-9+/]/);
  const padding = end < 0 ? '' : base64.slice(end);
  return ['', '=', '=='].includes(padding) ? (base64.length / 4) * 3 - padding.length : 0;
}

const spareSpace = 1024 * 1024;

/** Leaves a phone that is nearly full the room that it needs for itself. */
export function requirePhotoWriteSpace(free: number, needed: number): void {
  const known = [free, needed].every((bytes) => Number.isSafeInteger(bytes) && bytes >= 0);
  if (known && free - needed >= spareSpace) return;
  const message = 'Không đủ dung lượng để mở hoặc lưu ảnh. Hãy giải phóng dung lượng rồi thử lại.';
  throw Object.assign(new Error(message), { code: 'ENOSPC' });
}
