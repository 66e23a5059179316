import type { ReceiptLineItem } from '../parser/receiptTypes';

/** Which reading filled the fields in; "pp-ocr" stands in captures of older versions. */
export type ReadingProvider = 'manual' | 'ml-kit' | 'pp-ocr' | 'gemini';

const providers: unknown[] = ['manual', 'ml-kit', 'pp-ocr', 'gemini'] satisfies ReadingProvider[];

/** The capture that an owner has in progress, as it stands on the screen. */
export interface CaptureDraft {
  version: 1;
  /** The id of its sealed photo. */
  id: string;
  imageRef: string;
  title: string;
  /** As typed: digits, or nothing yet. */
  amount: string;
  purchasedAt: string;
  /** The day "YYYY-MM-DD" that the person chose. */
  explicitDate: string | null;
  attachReceipt: boolean;
  provider: ReadingProvider;
  localConfidence: number;
  needsFallback: boolean;
  lineItems: ReceiptLineItem[];
  rawText: string | null;
  /** Always null; older versions kept a photo on the server here. */
  fallbackStoragePath: string | null;
}

const isText = (value: unknown) => typeof value === 'string';
const isTextOrNull = (value: unknown) => value === null || isText(value);

export function checkCaptureDraft(value: unknown): CaptureDraft {
  const draft = (value ?? {}) as { [Field in keyof CaptureDraft]?: unknown };
  const isSound =
    draft.version === 1 &&
    isText(draft.id) &&
    draft.id !== '' &&
    isText(draft.imageRef) &&
    draft.imageRef !== '' &&
    isText(draft.title) &&
    isText(draft.amount) &&
    isText(draft.purchasedAt) &&
    !Number.isNaN(Date.parse(draft.purchasedAt as string)) &&
    isTextOrNull(draft.explicitDate) &&
    typeof draft.attachReceipt === 'boolean' &&
    providers.includes(draft.provider) &&
    Number.isFinite(draft.localConfidence) &&
    typeof draft.needsFallback === 'boolean' &&
    Array.isArray(draft.lineItems) &&
    isTextOrNull(draft.rawText) &&
    isTextOrNull(draft.fallbackStoragePath);
  if (!isSound) throw new Error('Invalid capture draft');
  return value as CaptureDraft;
}
