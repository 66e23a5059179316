import { randomUuid } from '@/src/platform/encryption';
import { deleteFile } from '@/src/platform/files';
import { editImage, getImageSize, type ImageSize } from '@/src/platform/images';
import { ApiError } from '@/src/session/apiClient';
import type { AiReceiptResult } from '@/src/session/apiReplies';
import { tandryApi } from '@/src/session/tandryApi';

export const receiptAiEnabled = true;

const MAX_SIDE_PIXELS = 3072;
const MAX_PIXELS = 4_200_000;

export type AiReadingOutcome =
  | { kind: 'ok'; result: AiReceiptResult }
  /** `code` is the error code from the server, or null if there is none. */
  | { kind: 'error'; code: string | null };

export interface AiReadingRequest {
  accessToken: string;
  imageUri: string;
  signal?: AbortSignal;
  idempotencyKey?: string;
}

/** Sends a receipt photo to the server, where an AI reads it. */
export async function readReceiptWithAi(request: AiReadingRequest): Promise<AiReadingOutcome> {
  const { accessToken, imageUri, signal, idempotencyKey = randomUuid() } = request;
  if (!tandryApi) return { kind: 'error', code: null };
  try {
    const imageBase64 = await encodePhotoForAi(imageUri);
    if (signal?.aborted) throw Object.assign(new Error('Aborted'), { name: 'AbortError' });
    const requestBody = { idempotencyKey, mimeType: 'image/jpeg', imageBase64 };
    const reply = await tandryApi.readReceiptWithAi(accessToken, requestBody, signal);
    return Array.isArray(reply.result?.items)
      ? { kind: 'ok', result: reply.result }
      : { kind: 'error', code: null };
  } catch (error) {
    if (error instanceof Error && error.name === 'AbortError') throw error;
    return { kind: 'error', code: error instanceof ApiError ? error.message : null };
  }
}

async function encodePhotoForAi(imageUri: string): Promise<string> {
  const { width, height } = await getImageSize(imageUri);
  const reducedSize = aiImageSize(width, height);
  const resizedImage = await editImage(imageUri, reducedSize ? [{ resize: reducedSize }] : [], {
    quality: 0.8,
    base64: true,
  });
  if (resizedImage.uri !== imageUri) await deleteFile(resizedImage.uri).catch(() => {});
  if (!resizedImage.base64) throw new Error('OCR_IMAGE_ENCODE');
  return resizedImage.base64;
}

/** Returns the new size for a photo that is too large. Null if the photo is small enough. */
export function aiImageSize(
  width: number,
  height: number,
  maxSide = MAX_SIDE_PIXELS,
  maxPixels = MAX_PIXELS,
): ImageSize | null {
  const scale = Math.min(1, maxSide / Math.max(width, height), Math.sqrt(maxPixels / (width * height)));
  if (scale >= 1) return null;
  return {
    width: Math.max(1, Math.round(width * scale)),
    height: Math.max(1, Math.round(height * scale)),
  };
}

export const aiErrorMessage = (code: string | null): string =>
  code === 'OCR_PROVIDER_UNAVAILABLE'
    ? 'Chưa đọc nâng cao được lúc này. Hãy kiểm tra thông tin bên dưới.'
    : 'Không kết nối được để đọc nâng cao. Hãy kiểm tra thông tin bên dưới.';
