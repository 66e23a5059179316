import { observedReceiptAdjustments } from './adjustments';
import { isNumber } from './boxes';
import { cleanReceiptLines } from './cleanLines';
import { receiptDate } from './dates';
import { isItemRow } from './itemRow';
import { type ReceiptItems, receiptItemCandidates } from './items';
import { pairLabels } from './labelPairs';
import { receiptGeometryRows } from './layout/geometryRows';
import { receiptPosRows } from './layout/posRows';
import { straightenLines } from './layout/straightenLines';
import { receiptHasTableColumns } from './layout/tableColumns';
import { receiptTableRows } from './layout/tableRows';
import { receiptUnheadedRows } from './layout/unheadedRows';
import { receiptVatSummaryRows } from './layout/vatSummary';
import { receiptMerchant } from './merchant';
import { receiptRawText } from './rawText';
import type { ReceiptDraft, ReceiptLineItem, ReceiptOcrLine } from './reading';
import { hasUnusualAmount, reviewReason } from './reviewReason';
import { textLines } from './textLines';
import { chooseReceiptTotal } from './totals';

/**
 * Reads the recognised lines of a receipt, given in reading order: who sold what, when, and for how much.
 * What could not be read is null, and `reviewReason` says what a person should check.
 */
export function parseReceiptLines(recognised: ReceiptOcrLine[], now = new Date()): ReceiptDraft {
  const lines = layOut(straightenLines(cleanReceiptLines(recognised)));
  const rawText = receiptRawText(lines, pairLabels(lines));
  const pageHeight = Math.max(0, ...lines.map((line) => line.bottom).filter(isNumber));
  const { total, hasConflict } = chooseReceiptTotal(lines, pageHeight, observedReceiptAdjustments(rawText));
  const date = receiptDate(lines, now);
  const { items, hasArithmeticConflict } = readItems(lines);
  const lineItems = items.map(({ item }) => item);
  const merchant = receiptMerchant(
    lines,
    new Set(items.map(({ source }) => source)),
    date?.index ?? null,
    pageHeight,
  );
  const reason = reviewReason({
    lines,
    rawText,
    merchant: merchant?.name ?? null,
    total,
    hasTotalConflict: hasConflict,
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
    needsReview: reason !== null,
    reviewReason: reason,
    lineItems,
  };
}

/** Reads a receipt again from its stored raw text. */
export function parseReceiptText(text: string, now = new Date()): ReceiptDraft {
  return parseReceiptLines(
    textLines(text).map((line) => ({ text: line })),
    now,
  );
}

/** Reads items from lines that need no cleaning and no layout. */
export function parseReceiptLineItems(lines: ReceiptOcrLine[]): ReceiptLineItem[] {
  return receiptItemCandidates(lines).items.map(({ item }) => item);
}

/** Merges the cells of each layout into rows of text. The order counts: each stage leaves its rest to the next. */
function layOut(lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  const staged = receiptVatSummaryRows(receiptPosRows(receiptTableRows(lines)));
  return hasReadTable(staged) ? staged : receiptGeometryRows(receiptUnheadedRows(staged));
}

function hasReadTable(lines: ReceiptOcrLine[]): boolean {
  return receiptHasTableColumns(lines) && lines.some((line) => isItemRow(line.text));
}

function readItems(lines: ReceiptOcrLine[]): ReceiptItems {
  const result = receiptItemCandidates(
    hasReadTable(lines) ? lines.filter((line) => isItemRow(line.text)) : lines,
  );
  const items = result.items.map(({ source, item }) => ({
    source,
    item: hasUnusualAmount(item) ? { ...item, confidence: Math.min(0.45, item.confidence) } : item,
  }));
  return { ...result, items };
}
