import { askUser } from '@/src/platform/questions';
import { canAttachReceipt } from '../parser/canAttachReceipt';
import { readAiConsent, saveAiConsent } from './aiConsent';
import { needsAiReading } from './aiDraft';
import { aiErrorMessage, readReceiptWithAi, receiptAiEnabled } from './readReceiptWithAi';
import {
  createEmptyReview,
  createReviewFromAi,
  createReviewFromScan,
  type DeviceReading,
  emptyReading,
  ignoreFutureDay,
  type ReceiptReview,
} from './receiptReview';
import { recognizeReceipt } from './recognizeReceipt';
import type { ReceiptScanResult } from './scanReceiptSession';

/** The new values that are reported while a receipt photo is being read. */
export interface ReadingProgress {
  review?: ReceiptReview;
  message?: string | null;
  /** True when the AI starts to read the photo. */
  isAiReading?: boolean;
}

interface ReadingOptions {
  signal: AbortSignal;
  /** The session of the signed-in user. Null in device-only mode, where the AI isn't used. */
  session: { user: { id: string }; access_token: string } | null;
  chosenDay: string | null;
  /** Called when there are new values. */
  onProgress(progress: ReadingProgress): void;
}

/** The text recognizer can only read the next photo after the canceled reading has stopped. */
let canceledReading: Promise<unknown> = Promise.resolve();

/** Reads a receipt photo on the device. If the result is incomplete or uncertain, the AI reads the photo too. */
export async function readReceipt(uri: string, options: ReadingOptions): Promise<void> {
  const onProgress = (progress: ReadingProgress) => {
    if (!options.signal.aborted) options.onProgress(progress);
  };
  try {
    await readOnDevice(uri, { ...options, onProgress });
  } catch (error) {
    if (error instanceof Error && error.name === 'AbortError') return;
    const isRecognizerBusy = String(error).includes('OCR_BUSY');
    onProgress({
      message: isRecognizerBusy ? 'Lượt quét trước đang kết thúc.' : 'Chưa đọc được ảnh. Hãy thử lại.',
    });
  }
}

async function readOnDevice(uri: string, options: ReadingOptions): Promise<void> {
  const { signal, session, chosenDay, onProgress } = options;
  const initialReview = createEmptyReview(chosenDay);
  await canceledReading;
  if (signal.aborted) return;
  const scanPromise = recognizeReceipt(uri, signal);
  signal.addEventListener('abort', () => {
    canceledReading = scanPromise.catch(() => {});
  });
  let scanResult: ReceiptScanResult;
  try {
    scanResult = await scanPromise;
  } catch (error) {
    const isCanceledOrBusy = signal.aborted || /OCR_BUSY|OCR_CANCELLED/.test(String(error));
    if (isCanceledOrBusy || !session || !receiptAiEnabled) throw error;
    onProgress({ message: 'Máy chưa đọc được ảnh. Hãy kiểm tra hóa đơn hoặc chụp lại.' });
    return readWithAi(uri, initialReview, emptyReading, options);
  }
  if (signal.aborted) return;

  const { draft, budgetExceeded } = scanResult;
  const { review, message } = createReviewFromScan(scanResult, chosenDay);
  if (!canAttachReceipt(draft)) {
    // Keeps only the text of the photo and the warning about its currency.
    const { rawText, currencyWarning } = review;
    const reviewWithTextOnly = { ...initialReview, rawText, currencyWarning };
    onProgress({
      review: reviewWithTextOnly,
      message: 'Không đọc được hóa đơn. Chụp lại hoặc chọn ảnh khác.',
    });
    return readWithAi(uri, reviewWithTextOnly, emptyReading, options);
  }
  onProgress({ review, message });
  const draftWithValidDate = { ...draft, date: ignoreFutureDay(draft.date) };
  if (needsAiReading(draftWithValidDate, budgetExceeded)) await readWithAi(uri, review, draft, options);
}

async function readWithAi(
  uri: string,
  review: ReceiptReview,
  deviceReading: DeviceReading,
  { signal, session, chosenDay, onProgress }: ReadingOptions,
): Promise<void> {
  if (!session || !receiptAiEnabled || !(await hasAiConsent(session.user.id, signal))) return;
  onProgress({ isAiReading: true });
  const aiReply = await readReceiptWithAi({ accessToken: session.access_token, imageUri: uri, signal });
  if (aiReply.kind === 'error') return onProgress({ message: aiErrorMessage(aiReply.code) });
  if (!aiReply.result.isPurchaseDocument) {
    return onProgress({
      message: 'AI không nhận ra đây là hóa đơn mua hàng. Hãy kiểm tra thông tin bên dưới.',
    });
  }
  onProgress(createReviewFromAi(review, aiReply.result, deviceReading, chosenDay));
}

/** True if the user allows the app to send photos to the AI. */
async function hasAiConsent(owner: string, signal: AbortSignal): Promise<boolean> {
  const savedConsent = await readAiConsent(owner);
  if (savedConsent !== null || signal.aborted) return savedConsent === true && !signal.aborted;
  const consentAnswer = await askUser({
    title: 'Đọc kỹ hơn bằng AI?',
    message:
      'Khi máy đọc chưa đủ thông tin, TanDry gửi ảnh hóa đơn lên máy chủ để AI đọc lại tên cửa hàng, ngày, từng món và tổng tiền. Ảnh không được lưu lại ở bước này.',
    answers: [
      { id: 'no', label: 'Không, chỉ đọc trên máy', role: 'cancel' },
      { id: 'yes', label: 'Đồng ý' },
    ],
    mustAnswer: true,
  });
  if (consentAnswer !== null) await saveAiConsent(owner, consentAnswer === 'yes').catch(() => {});
  return consentAnswer === 'yes' && !signal.aborted;
}
