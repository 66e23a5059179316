import { isCurrency } from '@/src/ledger/recordChecks';
import type { AiReceiptItem, AiReceiptResult } from '@/src/session/apiReplies';
import type { ReceiptDraft, ReceiptLineItem } from '../parser/receiptTypes';

export interface AiReceiptDraft {
  merchant: string | null;
  amount: number | null;
  date: string | null;
  /** Three capital letters. */
  currency: string;
  lineItems: ReceiptLineItem[];
  needsReview: boolean;
  reviewReason: string | null;
  currencyWarning: string | null;
}

/** The capture screen knows this reason by its text and leaves it to the list of items, which shows the difference. */
export const itemsMismatchReason = 'Tổng các món chưa khớp tổng tiền. Hãy đối chiếu ảnh.';

/** Within 1 dong or one per cent, whichever is more. */
const matches = (value: number, target: number) =>
  Math.abs(value - target) <= Math.max(1, Math.abs(target) * 0.01);

/** Whether the reading on the device leaves doubts that the AI may settle. */
export function needsAiReading(draft: ReceiptDraft, force = false): boolean {
  const { needsReview, merchant, amount, date, lineItems } = draft;
  return (
    force ||
    needsReview ||
    !merchant?.trim() ||
    amount === null ||
    !date ||
    lineItems.length === 0 ||
    lineItems.some(
      ({ confidence, quantity, unitPrice, total }) =>
        confidence < 0.7 || !matches(quantity * unitPrice, total),
    )
  );
}

/** Fills in what the AI left out, with less confidence the more had to be inferred; null: no item at all. */
export function aiLineToDraftLine(item: AiReceiptItem): ReceiptLineItem | null {
  const name = item.name?.trim();
  if (!name) return null;
  const [quantity, unitPrice, lineTotal] = [item.quantity, item.unitPrice, item.lineTotal].map((value) =>
    typeof value === 'number' && Number.isFinite(value) ? value : null,
  ) as [number | null, number | null, number | null];

  if (lineTotal === null) {
    if (quantity === null || !unitPrice) return null;
    return { name, quantity, unitPrice, total: Math.round(quantity * unitPrice), confidence: 0.6 };
  }
  if (lineTotal === 0 && !unitPrice) return null;
  if (unitPrice !== null) {
    if (quantity === null) {
      return { name, quantity: shareOf(lineTotal, unitPrice), unitPrice, total: lineTotal, confidence: 0.6 };
    }
    const confidence = matches(quantity * unitPrice, lineTotal) ? 0.95 : 0.5;
    return { name, quantity, unitPrice, total: lineTotal, confidence };
  }
  if (quantity !== null) {
    const price = quantity > 0 ? Math.round(lineTotal / quantity) : lineTotal;
    return { name, quantity, unitPrice: price, total: lineTotal, confidence: 0.75 };
  }
  return { name, quantity: 1, unitPrice: lineTotal, total: lineTotal, confidence: 0.55 };
}

function shareOf(total: number, unitPrice: number): number {
  if (unitPrice <= 0) return 1;
  const quantity = total / unitPrice;
  const whole = Math.round(quantity);
  return Math.abs(quantity - whole) <= 0.001 ? whole : Math.round(quantity * 1000) / 1000;
}

/** Whether the items add up to the total, with or without discount, tax and fee. */
export function itemsMatchTotal(result: AiReceiptResult, lineItems: ReceiptLineItem[]): boolean {
  const { total } = result;
  if (total === null || lineItems.length === 0) return true;
  const sum = lineItems.reduce((all, item) => all + item.total, 0);
  const discount = result.discount ?? 0;
  const extras = (result.tax ?? 0) + (result.fee ?? 0);
  return [sum, sum - discount, sum + extras, sum - discount + extras].some((paid) => matches(paid, total));
}

export function aiResultToDraft(result: AiReceiptResult): AiReceiptDraft {
  const lineItems = result.items.map(aiLineToDraftLine).filter((item) => item !== null);
  const currency = isCurrency(result.currency) ? result.currency : 'VND';
  // The fields for money know whole amounts alone.
  const total = Math.round(result.total ?? 0);
  const amount = total > 0 ? total : null;
  const currencyWarning =
    currency === 'VND'
      ? null
      : `Hóa đơn dùng ${currency}. Tandry chỉ lưu VND, hãy quy đổi số tiền trước khi lưu.`;
  const reviewReason = reasonToReview(result, amount, lineItems);
  return {
    merchant: result.merchant?.trim() || null,
    amount,
    date: result.date,
    currency,
    lineItems,
    needsReview: reviewReason !== null || currencyWarning !== null,
    reviewReason,
    currencyWarning,
  };
}

function reasonToReview(
  result: AiReceiptResult,
  amount: number | null,
  lineItems: ReceiptLineItem[],
): string | null {
  if (!result.isPurchaseDocument) return 'Ảnh không giống hóa đơn mua hàng. Hãy kiểm tra lại.';
  if (amount === null) return 'Chưa đọc được tổng tiền.';
  if (!result.date) return 'Chưa đọc được ngày hóa đơn.';
  if (!itemsMatchTotal(result, lineItems)) return itemsMismatchReason;
  if (lineItems.some(({ confidence }) => confidence < 0.7)) {
    return 'Có món chưa chắc chắn số lượng hoặc đơn giá.';
  }
  return result.unreadable ? 'Một phần hóa đơn bị mờ hoặc bị cắt.' : null;
}
