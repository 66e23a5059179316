import type { ReceiptLineItem } from '../parser/receiptTypes';

/** The source of the values: the user ("manual"), a text recognizer or the AI ("gemini"). */
export type ReadingProvider = 'manual' | 'ml-kit' | 'pp-ocr' | 'gemini';

const readingProviders: unknown[] = ['manual', 'ml-kit', 'pp-ocr', 'gemini'] satisfies ReadingProvider[];

/** The photographed receipt that the user is checking. */
export interface CaptureDraft {
  version: 1;
  /** The id of the encrypted photo. */
  id: string;
  imageRef: string;
  title: string;
  /** Digits only. Empty if unknown. */
  amount: string;
  purchasedAt: string;
  /** The purchase day that the user chose, as "YYYY-MM-DD". */
  explicitDate: string | null;
  attachReceipt: boolean;
  provider: ReadingProvider;
  localConfidence: number;
  needsFallback: boolean;
  lineItems: ReceiptLineItem[];
  rawText: string | null;
  /** Always null, because only older versions of the app used this field. */
  fallbackStoragePath: string | null;
}

const isString = (value: unknown) => typeof value === 'string';
const isStringOrNull = (value: unknown) => value === null || isString(value);

export function checkCaptureDraft(value: unknown): CaptureDraft {
  const draft = (value ?? {}) as { [Field in keyof CaptureDraft]?: unknown };
  const isValidDraft =
    draft.version === 1 &&
    isString(draft.id) &&
    draft.id !== '' &&
    isString(draft.imageRef) &&
    draft.imageRef !== '' &&
    isString(draft.title) &&
    isString(draft.amount) &&
    isString(draft.purchasedAt) &&
    !Number.isNaN(Date.parse(draft.purchasedAt as string)) &&
    isStringOrNull(draft.explicitDate) &&
    typeof draft.attachReceipt === 'boolean' &&
    readingProviders.includes(draft.provider) &&
    Number.isFinite(draft.localConfidence) &&
    typeof draft.needsFallback === 'boolean' &&
    Array.isArray(draft.lineItems) &&
    isStringOrNull(draft.rawText) &&
    isStringOrNull(draft.fallbackStoragePath);
  if (!isValidDraft) throw new Error('Invalid capture draft');
  return value as CaptureDraft;
}
