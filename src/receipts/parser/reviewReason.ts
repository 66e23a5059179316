import type { ReceiptTotal } from './chooseReceiptTotal';
import type { ReceiptItems } from './items';
import type { ReceiptDraft, ReceiptLineItem, ReceiptOcrLine } from './receiptTypes';

export const UNCERTAIN_TOTAL_MESSAGE = 'Tổng tiền có độ tin cậy thấp.';

export interface ReviewInput {
  lines: ReceiptOcrLine[];
  rawText: ReceiptDraft['rawText'];
  merchant: ReceiptDraft['merchant'];
  total: ReceiptTotal | null;
  hasTotalConflict: boolean;
  lineItems: ReceiptLineItem[];
  hasItemConflict: ReceiptItems['hasArithmeticConflict'];
}

/** True if the amount is probably misread, because prices are usually multiples of 100 dong. */
export function hasUnusualAmount({ quantity, total }: ReceiptLineItem): boolean {
  return Number.isInteger(quantity) && total >= 1000 && total % 100 !== 0;
}

/** Returns the most important thing for the user to check, or null if the result is reliable. */
export function reviewReason(input: ReviewInput): string | null {
  const { lines, total, lineItems } = input;
  const hasIssue = (issue: ReceiptOcrLine['reviewIssue']) => lines.some((line) => line.reviewIssue === issue);

  if (input.rawText === '') return 'Không nhận diện được chữ trong ảnh.';
  if (input.hasTotalConflict) {
    return 'Các tổng tiền không khớp. Hãy đối chiếu số tiền cần thanh toán trên hóa đơn.';
  }
  if (hasIssue('inconsistent-vat-components')) {
    return 'Một số ô tiền hàng hoặc thuế chưa khớp. Hãy kiểm tra tổng tiền.';
  }
  if (input.hasItemConflict || hasIssue('inconsistent-item')) {
    return 'Một số dòng sản phẩm có số lượng, đơn giá và thành tiền không khớp nên chưa được đưa vào danh sách. Hãy đối chiếu và bổ sung dòng thiếu.';
  }
  if (lineItems.some(hasUnusualAmount)) {
    return 'Một số số tiền không tròn trăm đồng nên có thể bị đọc sai. Hãy đối chiếu các dòng được đánh dấu với hóa đơn.';
  }
  if (lineItems.some(({ confidence }) => confidence < 0.7)) {
    return 'Một số số lượng hoặc đơn giá được suy ra, chưa được xác nhận từ ảnh. Hãy đối chiếu từng dòng với hóa đơn.';
  }
  if (total === null) return 'Không tìm thấy tổng tiền cần thanh toán.';
  if (input.merchant === null) return 'Chưa đọc được tên cửa hàng. Hãy nhập tên trước khi tiếp tục.';
  if (total.evidenceConfidence < 0.7) return UNCERTAIN_TOTAL_MESSAGE;
  if (lines.length < 3) return 'Ảnh có quá ít dòng chữ để kiểm tra kết quả.';
  return null;
}
