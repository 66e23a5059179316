import { receiptBodyStart } from './bodyStart';
import { isFiniteNumber } from './boxes';
import { getClampedConfidence } from './confidence';
import { isItemRow, matchesTotal, matchesTotalExactly } from './itemRow';
import { isReceiptDocumentLabel, isReceiptLabel, isReceiptMetadata, isReceiptSummary } from './labels';
import { getLetters, hasLetter, receiptNameHasWord } from './letters';
import { isNameWithNumber, removeTrailingPhone } from './merchantName';
import { isAmountText, isYearOrCode, parseReceiptItemMoney, usesThousandsSeparators } from './money';
import { normalizeReceiptLabel } from './normalizeReceiptLabel';
import { isValidQuantity, parseDecimal, removeUnitAfterQuantity } from './quantities';
import type { ReceiptLineItem, ReceiptOcrLine } from './receiptTypes';
import { hasAmountToPayWords } from './totalLabels';

export interface ReceiptItems {
  items: { source: ReceiptOcrLine; item: ReceiptLineItem }[];
  /** True if the quantity and unit price of an item don't match its total. */
  hasArithmeticConflict: boolean;
}

const MAX_ITEMS = 100;

const amountAtEnd =
  /(?:^|[\s|:~])(\d{1,3}(?:[.,][ \u00a0]*\d{3}|[ \u00a0]\d{3})+(?:[.,]\d{2})?|\d{3,}(?:[.,]\d{2})?|0(?:[.,]0{2})?)(?:\s*(?:vnd|đ|d|₫))?\s*$/i;
const uncertainAmount = /~\s*\d[\d.,\s]*(?:vnd|đ|d|₫)?\s*$/i;
const quantityBeforeName = /^(\d+(?:[.,]\d+)?)\s*[xX×]\s+(.+)$/;
const quantityAndPrice = /^(.*?)\s+(\d+(?:[.,]\d+)?)\s*[xX*@]\s*(\d[\d.,\s]*)\s*$/;

/** Patterns for the start of lines that are not items, even if they end in a number. */
const nonItemStarts = [
  // Matches "Cộng tiền hàng", which is the sum of all items.
  /^cong\s*tien\s*hang\b/,
  /^(?:card|barcode)\b/,
  // Matches codes and numbers of documents, customers, employees and products.
  /^ma\s*(?:don(?:\s*hang)?|dh|dat\s*hang|hoa\s*don|hd|phieu|bien\s*lai|chung\s*tu|giao\s*dich|tham\s*chieu|tra\s*cuu|the|cqt|khach(?:\s*hang)?|kh|nhan\s*vien|nv|bill|order|vach|hang|sp|san\s*pham)\b/,
  /^so\s*(?:don(?:\s*hang)?|dh|hoa\s*don|hd|phieu|bien\s*lai|chung\s*tu|giao\s*dich|tham\s*chieu|bill|order|luong)\b/,
  /^(?:order|bill|ref(?:erence)?|trans(?:action)?|doc(?:ument)?)\s*(?:no|number|id|code)\b/,
  // Matches column titles, times, tax codes, addresses and phone numbers.
  /^(?:don\s*gia|qty|ngay|date|gio(?=\s*(?:[:\d]|$))|time|gis\s*ra|gio\s*ra|mst|ma\s*so\s*thue|hoa\s*don|receipt|invoice|dia\s*chi|address|hotline|tel)\b/,
];
const referenceNumber = /^(?:so|so hd|ma|no|dt|sdt)\s*[:.#-]/;

/** Matches the position in a numbered list, as in "1. Trà đào". */
const listNumberPrefix = /^\d{1,2}[.)]\s*(?=\p{L})/u;

/** Returns the purchased items in the order of the receipt. */
export function receiptItemCandidates(lines: ReceiptOcrLine[]): ReceiptItems {
  const isBetweenHeaderAndTotals = createItemAreaCheck(lines);
  const hasThousandsSeparators = usesThousandsSeparators(lines);
  const firstMetadataIndex = lines.findIndex(({ text }) => isReceiptMetadata(text));
  // The name of a merchant can end in a number, such as "Phở 2000". Such a line is not an item.
  const isMerchantLine = (text: string, index: number) =>
    hasThousandsSeparators && (index === 0 || index < firstMetadataIndex) && isNameWithNumber(text);
  const result: ReceiptItems = { items: [], hasArithmeticConflict: false };
  for (const [index, source] of lines.entries()) {
    if (result.items.length === MAX_ITEMS) break;
    const text = removeUnitAfterQuantity(source.text.trim().replace(listNumberPrefix, ''));
    // Names of merchants appear only above the first item. Below it, a number such as "5000" is a price.
    const isBeforeFirstItem = result.items.length === 0;
    if (
      !isBetweenHeaderAndTotals(source, index) ||
      isNonItemLine(text) ||
      (isBeforeFirstItem && isMerchantLine(text, index))
    )
      continue;
    const parsedRow = parseRow(text, hasThousandsSeparators);
    if (parsedRow === 'conflict') result.hasArithmeticConflict = true;
    if (parsedRow === null || parsedRow === 'conflict' || !isItemName(parsedRow.name)) continue;
    if (parsedRow.total === 0 && !parsedRow.showsUnitPrice && !parsedRow.startsWithQuantity) continue;
    const { name, quantity, unitPrice, total } = parsedRow;
    const confidence = getClampedConfidence(source);
    // An item is reliable only if the receipt shows its quantity, unit price and total.
    const isReliableRow =
      parsedRow.showsUnitPrice && !parsedRow.startsWithQuantity && !uncertainAmount.test(text);
    const item = {
      name,
      quantity,
      unitPrice,
      total,
      confidence: isReliableRow ? confidence : Math.min(0.65, confidence),
    };
    result.items.push({ source, item });
  }
  return result;
}

const numberAfterName = /^(.+?)\s+\(?[xX×]\s?(\d{1,3})\)?$/;
const numberBeforeName = /^(\d{1,2})\s+(\p{L}.*)$/u;

/** Moves quantities out of the item names. The name "Trà đào x2" becomes "Trà đào" with the quantity 2. */
export function moveQuantitiesOutOfNames(items: ReceiptItems['items']): ReceiptItems['items'] {
  const hasNumberBeforeEveryName = items.every(({ item }) => numberBeforeName.test(item.name));
  return items.map(({ source, item }) => {
    const numberAfterMatch = numberAfterName.exec(item.name);
    const numberBeforeMatch = hasNumberBeforeEveryName ? numberBeforeName.exec(item.name) : null;
    const name = numberAfterMatch?.[1] ?? numberBeforeMatch?.[2];
    const quantity = Number(numberAfterMatch?.[2] ?? numberBeforeMatch?.[1]);
    // If there is only one item, the number can be part of its name, as in "7 Up".
    const isQuantity = numberAfterMatch !== null || items.length > 1 || quantity === 1;
    const unitPrice = item.total / quantity;
    const isValidItem = item.quantity === 1 && name && isItemName(name) && Number.isSafeInteger(unitPrice);
    return isQuantity && isValidItem
      ? { source, item: { ...item, name, quantity, unitPrice } }
      : { source, item };
  });
}

/** Returns a function that checks whether a line is in the list of items. */
function createItemAreaCheck(lines: ReceiptOcrLine[]): (line: ReceiptOcrLine, index: number) => boolean {
  const bodyStart = receiptBodyStart(lines);
  // A payment method above all prices, such as "Thanh toán: tiền mặt", doesn't end the list of items.
  const firstPriceIndex = lines.findIndex(({ text }) => amountAtEnd.test(text) && !isReceiptMetadata(text));
  const isNearPrices = (index: number) =>
    index >= firstPriceIndex || isAmountText(lines[index + 1]?.text ?? '');
  const firstTotalIndex = lines.findIndex(
    (line, index) =>
      index > bodyStart.index &&
      isNearPrices(index) &&
      isReceiptSummary(line.text) &&
      !(bodyStart.top !== null && isFiniteNumber(line.top) && line.top <= bodyStart.top),
  );
  const firstTotalTop = lines[firstTotalIndex]?.top;
  return ({ top }, index) => {
    if (bodyStart.index >= 0) {
      const isAboveItemArea =
        bodyStart.top !== null && isFiniteNumber(top) ? top < bodyStart.top : index <= bodyStart.index;
      if (isAboveItemArea) return false;
    }
    if (firstTotalIndex < 0) return true;
    return isFiniteNumber(firstTotalTop) && isFiniteNumber(top)
      ? top < firstTotalTop
      : index < firstTotalIndex;
  };
}

function isNonItemLine(text: string): boolean {
  const normalizedText = normalizeReceiptLabel(text);
  const textWithoutLeadingSymbols = normalizedText.replace(/^[^a-z0-9]+/, '');
  return (
    !hasLetter(text) ||
    isReceiptLabel(text) ||
    isReceiptSummary(textWithoutLeadingSymbols) ||
    nonItemStarts.some((pattern) => pattern.test(textWithoutLeadingSymbols)) ||
    hasAmountToPayWords(text) ||
    removeTrailingPhone(text) !== text ||
    referenceNumber.test(normalizedText)
  );
}

interface ParsedRow {
  name: string;
  quantity: number;
  unitPrice: number;
  total: number;
  /** True if the row shows the unit price, as in "Bánh mì 2 x 15.000 | 30.000". */
  showsUnitPrice: boolean;
  /** True if the quantity comes first, as in "2 x Bánh mì 30.000". */
  startsWithQuantity: boolean;
}

function parseRow(text: string, hasThousandsSeparators: boolean): ParsedRow | 'conflict' | null {
  const amountMatch = amountAtEnd.exec(text);
  const total = parseReceiptItemMoney(amountMatch?.[1] ?? '');
  if (!amountMatch || total === null) return null;
  if (hasThousandsSeparators && isYearOrCode(amountMatch[1]!) && !isItemRow(text.replace('~', '|')))
    return null;
  let name = text
    .slice(0, amountMatch.index)
    .replace(/[-:|~]+\s*$/, '')
    .trim();
  let quantity = 1;
  let unitPrice = total;

  const quantityMatch = quantityBeforeName.exec(name);
  if (quantityMatch) {
    quantity = parseDecimal(quantityMatch[1]!);
    unitPrice = total / quantity;
    if (!isValidQuantity(quantity) || !Number.isSafeInteger(unitPrice)) return null;
    name = quantityMatch[2]!.trim();
  }

  const priceMatch = quantityAndPrice.exec(name);
  if (priceMatch) {
    const price = parseReceiptItemMoney(priceMatch[3]!);
    quantity = parseDecimal(priceMatch[2]!);
    if (!isValidQuantity(quantity) || price === null) return null;
    if (!matchesTotal(quantity, price, total)) return 'conflict';
    // If the total is rounded, the quantity becomes 1, so that quantity × unit price equals the total.
    if (matchesTotalExactly(quantity, price, total)) unitPrice = price;
    else quantity = 1;
    name = priceMatch[1]!.trim();
  }
  return {
    name,
    quantity,
    unitPrice,
    total,
    showsUnitPrice: priceMatch !== null,
    startsWithQuantity: quantityMatch !== null,
  };
}

const unitWithoutName = /^(?:\d+[\s\-_]*)?(?:cai|lon|chai|ly|hop|goi|dia|bat|to|phan|chiec|kg|g)$/;
const misreadNumber = /^[\d.,\s\-_oOcCsSdDleI]+$/i;
const endsInMisreadZeros = /(?:^|\s)(?:\d+[Oo]+|[Oo]+\d+)$/;

function isItemName(name: string): boolean {
  return (
    name.length >= 3 &&
    name.length <= 200 &&
    getLetters(name).length >= 2 &&
    receiptNameHasWord(name) &&
    !isReceiptMetadata(name, { priced: true }) &&
    !isReceiptSummary(name) &&
    !isReceiptDocumentLabel(name) &&
    !unitWithoutName.test(normalizeReceiptLabel(name)) &&
    !(misreadNumber.test(name) && /\d/.test(name)) &&
    !endsInMisreadZeros.test(name)
  );
}
