import {
  appearsOnceWithoutQuantity,
  findFinalTotal,
  findItemsTotal,
  findUnlabeledTotal,
  isConfirmedTotal,
  isUncertainTotal,
  readAmountLines,
} from './amountLines';
import { isFiniteNumber } from './boxes';
import { chooseReceiptTotal, hasAmountToPay } from './chooseReceiptTotal';
import { cleanReceiptLines } from './cleanReceiptLines';
import { mentionsDate, receiptDate } from './dates';
import { findMerchant } from './findMerchant';
import { formatRawText } from './formatRawText';
import { isItemRow } from './itemRow';
import { moveQuantitiesOutOfNames, type ReceiptItems, receiptItemCandidates } from './items';
import { receiptGeometryRows } from './layout/geometryRows';
import { receiptPosRows } from './layout/posRows';
import { removeItemTaxRates } from './layout/removeItemTaxRates';
import { straightenLines } from './layout/straightenLines';
import { receiptHasTableColumns } from './layout/tableColumns';
import { receiptTableRows } from './layout/tableRows';
import { receiptUnheadedRows } from './layout/unheadedRows';
import { receiptVatSummaryRows } from './layout/vatSummary';
import { pairLabelsWithAmounts } from './pairLabelsWithAmounts';
import type { ReceiptDraft, ReceiptLineItem, ReceiptOcrLine } from './receiptTypes';
import { hasUnusualAmount, reviewReason, UNCERTAIN_TOTAL_MESSAGE } from './reviewReason';
import { splitLines } from './splitLines';

/** Reads the merchant, date, total and items of a receipt. */
export function parseReceiptLines(ocrLines: ReceiptOcrLine[], now = new Date()): ReceiptDraft {
  return addUnlabeledTotal(parseLabeledReceipt(ocrLines, now));
}

/** Parses a receipt, but returns a total only if the total has a label. */
export function parseLabeledReceipt(ocrLines: ReceiptOcrLine[], now = new Date()): ReceiptDraft {
  const lines = mergeRows(removeItemTaxRates(straightenLines(cleanReceiptLines(ocrLines))));
  const rawText = formatRawText(lines, pairLabelsWithAmounts(lines));
  const pageHeight = Math.max(0, ...lines.map((line) => line.bottom).filter(isFiniteNumber));
  const amountLines = readAmountLines(splitLines(rawText));
  const chosenTotal = chooseReceiptTotal(lines, pageHeight, amountLines);
  const finalTotal = chosenTotal.total && findFinalTotal(chosenTotal.total.amount, amountLines);
  const total = chosenTotal.total && { ...chosenTotal.total, amount: finalTotal ?? chosenTotal.total.amount };
  const date = receiptDate(lines, now);
  const { items, hasArithmeticConflict } = readItems(
    lines,
    findItemsTotal(total?.amount ?? null, amountLines),
  );
  const lineItems = items.map(({ item }) => item);
  const itemsTotal = lineItems.reduce((sum, item) => sum + item.total, 0);
  const merchant = findMerchant(
    lines,
    new Set(items.map(({ source }) => source)),
    date?.index ?? null,
    pageHeight,
  );
  const reviewMessage = reviewReason({
    lines,
    rawText,
    merchant: merchant?.name ?? null,
    total,
    hasTotalConflict:
      chosenTotal.hasConflict ||
      (finalTotal !== null && !isConfirmedTotal(finalTotal, amountLines)) ||
      (total !== null && isUncertainTotal(total.amount, itemsTotal, amountLines)),
    lineItems,
    hasItemConflict: hasArithmeticConflict,
  });
  return {
    rawText,
    merchant: merchant?.name ?? null,
    amount: total?.amount ?? null,
    date: date?.date ?? null,
    merchantConfidence: merchant?.score ?? null,
    amountConfidence: total?.evidenceConfidence ?? null,
    dateConfidence: date?.confidence ?? null,
    recognizedLineCount: lines.length,
    needsReview: reviewMessage !== null,
    reviewReason: reviewMessage,
    lineItems,
  };
}

/** If the receipt has no labeled total, this function finds the total among the other amounts. */
export function addUnlabeledTotal(draft: ReceiptDraft): ReceiptDraft {
  if (draft.amount !== null || !mentionsDate(draft)) return draft;
  const lines = splitLines(draft.rawText);
  if (hasAmountToPay(lines.map((text) => ({ text })))) return draft;
  const amountLines = readAmountLines(lines);
  const amount = findUnlabeledTotal(amountLines, draft.lineItems.length > 1);
  if (amount === null) return draft;
  const isTotalListedAsItem =
    draft.lineItems.length === 1 &&
    draft.lineItems[0]!.total === amount &&
    appearsOnceWithoutQuantity(amount, amountLines);
  return {
    ...draft,
    amount,
    amountConfidence: 0,
    needsReview: true,
    reviewReason: UNCERTAIN_TOTAL_MESSAGE,
    lineItems: isTotalListedAsItem ? [] : draft.lineItems,
  };
}

/** Parses a receipt again from its stored raw text. */
export function parseReceiptText(text: string, now = new Date()): ReceiptDraft {
  return parseReceiptLines(
    splitLines(text).map((line) => ({ text: line })),
    now,
  );
}

/** Reads the items from lines that are already cleaned and merged into rows. */
export function parseReceiptLineItems(lines: ReceiptOcrLine[]): ReceiptLineItem[] {
  return receiptItemCandidates(lines).items.map(({ item }) => item);
}

/** Merges texts that are printed on one row, such as a name and its price, into one line. */
function mergeRows(lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  const tableLines = receiptVatSummaryRows(receiptPosRows(receiptTableRows(lines)));
  return hasTableItems(tableLines) ? tableLines : receiptGeometryRows(receiptUnheadedRows(tableLines));
}

function hasTableItems(lines: ReceiptOcrLine[]): boolean {
  return receiptHasTableColumns(lines) && lines.some((line) => isItemRow(line.text));
}

/** Reads items until their sum equals `itemsTotal`. Later lines are not items. */
function readItems(lines: ReceiptOcrLine[], itemsTotal: number | null): ReceiptItems {
  const result = receiptItemCandidates(
    hasTableItems(lines) ? lines.filter((line) => isItemRow(line.text)) : lines,
  );
  let itemSum = 0;
  const lastItemIndex = result.items.findIndex(({ item }, index) => {
    itemSum += item.total;
    // A free gift after the last item is an item too.
    return itemSum === itemsTotal && result.items[index + 1]?.item.total !== 0;
  });
  const purchasedItems = result.items.slice(0, lastItemIndex < 0 ? undefined : lastItemIndex + 1);
  const items = moveQuantitiesOutOfNames(purchasedItems).map(({ source, item }) => ({
    source,
    item: hasUnusualAmount(item) ? { ...item, confidence: Math.min(0.45, item.confidence) } : item,
  }));
  return { ...result, items };
}
