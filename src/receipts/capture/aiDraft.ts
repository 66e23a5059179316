import { isCurrency } from '@/src/ledger/recordChecks';
import type { AiReceiptItem, AiReceiptResult } from '@/src/session/apiReplies';
import type { ReceiptDraft, ReceiptLineItem } from '../parser/receiptTypes';

export interface AiReceiptDraft {
  merchant: string | null;
  amount: number | null;
  date: string | null;
  /** The currency code, for example "VND". */
  currency: string;
  lineItems: ReceiptLineItem[];
  needsReview: boolean;
  reviewReason: string | null;
  currencyWarning: string | null;
}

/** This message means that the items don't add up to the total of the receipt. */
export const itemsMismatchReason = 'Tổng các món chưa khớp tổng tiền. Hãy đối chiếu ảnh.';

/** True if the amounts are almost equal. */
const isRoughlyEqual = (calculatedAmount: number, readAmount: number) =>
  Math.abs(calculatedAmount - readAmount) <= Math.max(1, Math.abs(readAmount) * 0.01);

/** True if the AI should read the receipt, because the device couldn't read it well. */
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
        confidence < 0.7 || !isRoughlyEqual(quantity * unitPrice, total),
    )
  );
}

/** Converts an item that the AI has read. Returns null if the item has no name or no valid price. */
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
      return {
        name,
        quantity: inferQuantity(lineTotal, unitPrice),
        unitPrice,
        total: lineTotal,
        confidence: 0.6,
      };
    }
    const confidence = isRoughlyEqual(quantity * unitPrice, lineTotal) ? 0.95 : 0.5;
    return { name, quantity, unitPrice, total: lineTotal, confidence };
  }
  if (quantity !== null) {
    const calculatedUnitPrice = quantity > 0 ? Math.round(lineTotal / quantity) : lineTotal;
    return { name, quantity, unitPrice: calculatedUnitPrice, total: lineTotal, confidence: 0.75 };
  }
  return { name, quantity: 1, unitPrice: lineTotal, total: lineTotal, confidence: 0.55 };
}

function inferQuantity(total: number, unitPrice: number): number {
  if (unitPrice <= 0) return 1;
  const quantity = total / unitPrice;
  const wholeQuantity = Math.round(quantity);
  return Math.abs(quantity - wholeQuantity) <= 0.001 ? wholeQuantity : Math.round(quantity * 1000) / 1000;
}

/** True if the items add up to the total of the receipt. The total may include a discount, taxes and fees. */
export function itemsMatchTotal(result: AiReceiptResult, lineItems: ReceiptLineItem[]): boolean {
  const { total } = result;
  if (total === null || lineItems.length === 0) return true;
  const itemsTotal = lineItems.reduce((all, item) => all + item.total, 0);
  const discount = result.discount ?? 0;
  const taxAndFee = (result.tax ?? 0) + (result.fee ?? 0);
  return [itemsTotal, itemsTotal - discount, itemsTotal + taxAndFee, itemsTotal - discount + taxAndFee].some(
    (expectedTotal) => isRoughlyEqual(expectedTotal, total),
  );
}

export function aiResultToDraft(result: AiReceiptResult): AiReceiptDraft {
  const lineItems = result.items.map(aiLineToDraftLine).filter((item) => item !== null);
  const currency = isCurrency(result.currency) ? result.currency : 'VND';
  // Rounds the total, because the amount fields only accept whole numbers.
  const total = Math.round(result.total ?? 0);
  const amount = total > 0 ? total : null;
  const currencyWarning =
    currency === 'VND'
      ? null
      : `Hóa đơn dùng ${currency}. Tandry chỉ lưu VND, hãy quy đổi số tiền trước khi lưu.`;
  const reviewReason = getReviewReason(result, amount, lineItems);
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

function getReviewReason(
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
