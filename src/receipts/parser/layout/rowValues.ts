import { matchesTotal } from '../itemRow';
import { getLetters } from '../letters';
import { parseReceiptItemMoney } from '../money';
import {
  findQuantityBeforeUnit,
  isUnitOfMeasure,
  isValidQuantity,
  parseDecimal,
  removeUnitAfterQuantity,
} from '../quantities';

/** A word next to an item name that can be an amount or a quantity. */
export interface ReceiptValueToken {
  /** The word as it was recognized. */
  raw: string;
  /** The amount in dong, or null if the word is not an amount. Discounts are negative. */
  money: number | null;
  /** Null if the word can't be a quantity. */
  quantity: number | null;
}

const shortNumber = /^\d{1,4}(?:[.,]\d{1,3})?$/;
const numericWord = /^-?\d[\d.,]*$/;
/** Matches barcodes, phone numbers and card numbers. */
const longCode = /^\d{8,}$/;
/** Matches zeros that were misread as letters, such as "OO". */
const misreadZeros = /^[oOcCGQD]{2,3}[.,]?$/;

/** Splits a text such as "2 25.000 50.000" into its numbers. Returns null if the text contains other words. */
export function tokensOf(text: string): ReceiptValueToken[] | null {
  const numbersText = removeUnitAfterQuantity(removeTrailingRemark(text.trim()))
    .replace(/(?:vnd|đ|₫)$/i, '')
    .trim();
  if (!/\d/.test(numbersText)) return null;
  if (longCode.test(numbersText)) return [];
  const quantityText = findQuantityBeforeUnit(numbersText);
  if (quantityText !== null) return [createNumberToken(quantityText)];
  if (/^[\d.,\s]+$/.test(numbersText) && parseReceiptItemMoney(numbersText) !== null)
    return [createNumberToken(numbersText)];

  const tokens = splitIntoWords(numbersText)
    .filter((word) => !longCode.test(word))
    .map(parseWord);
  return tokens.every((token) => token !== null) ? tokens : null;
}

/** Removes a remark in parentheses at the end, such as "(VAT 8%)". */
function removeTrailingRemark(text: string): string {
  const remarkIndex = text.lastIndexOf('(');
  const remark = remarkIndex < 0 ? '' : text.slice(remarkIndex);
  return /^\([^)]*\)?$/.test(remark) && /[A-Za-z]/.test(remark) ? text.slice(0, remarkIndex).trim() : text;
}

/** Splits a text into words, and removes units such as "chai" (bottle). */
function splitIntoWords(text: string): string[] {
  const words = text.split(/\s+/);
  const hasUnit = isUnitOfMeasure(words[0]!);
  const numbers = words.slice(hasUnit ? 1 : 0).filter((word) => !/^[xX×*]$/.test(word));
  const hasRemovedWords = numbers.length < words.length && numbers.length >= 2;
  return hasRemovedWords && numbers.every((word) => numericWord.test(word)) ? numbers : words;
}

function parseWord(word: string): ReceiptValueToken | null {
  if (numericWord.test(word)) {
    const { money } = createNumberToken(word.replace('-', ''));
    if (word.startsWith('-')) return { raw: word, money: money === null ? null : -money, quantity: null };
    return createNumberToken(word);
  }
  const isMisreadNumber = /\d/.test(word) && getLetters(word).length <= 2 && word.length <= 8;
  return isMisreadNumber || misreadZeros.test(word) ? { raw: word, money: null, quantity: null } : null;
}

function createNumberToken(raw: string): ReceiptValueToken {
  return {
    raw,
    money: parseReceiptItemMoney(raw),
    quantity: shortNumber.test(raw) ? parseDecimal(raw) : null,
  };
}

export interface RowValues {
  quantity: number;
  unit: number;
  total: number;
  /** False if the quantity or the unit price was calculated instead of read. */
  showsUnitPrice: boolean;
}

/** Finds the quantity and the unit price of an item. Returns "conflict" if the numbers contradict each other. */
export function readValues(
  right: ReceiptValueToken[],
  left: ReceiptValueToken[],
): RowValues | 'conflict' | null {
  const total = right.at(-1)?.money ?? -1;
  if (total < 0) return null;
  const candidateTokens = [...left, ...right.slice(0, -1)];
  const singleItemValues = { quantity: 1, unit: total, total, showsUnitPrice: false };

  for (const quantityToken of candidateTokens) {
    for (const priceToken of candidateTokens) {
      if (
        quantityToken === priceToken ||
        quantityToken.quantity === null ||
        priceToken.money === null ||
        priceToken.money < 0
      )
        continue;
      if (
        !isValidQuantity(quantityToken.quantity) ||
        !matchesTotal(quantityToken.quantity, priceToken.money, total)
      )
        continue;
      if (total > 0 || priceToken.money === 0)
        return { quantity: quantityToken.quantity, unit: priceToken.money, total, showsUnitPrice: true };
    }
  }
  const discount = candidateTokens.find(({ money }) => money !== null && money < 0)?.money;
  const matchesTotalBeforeDiscount = (quantityToken: ReceiptValueToken, priceToken: ReceiptValueToken) =>
    quantityToken !== priceToken &&
    (quantityToken.quantity ?? 0) > 0 &&
    (priceToken.money ?? 0) > 0 &&
    matchesTotal(quantityToken.quantity!, priceToken.money!, total - discount!);
  if (
    discount &&
    candidateTokens.some((quantityToken) =>
      candidateTokens.some((priceToken) => matchesTotalBeforeDiscount(quantityToken, priceToken)),
    )
  )
    return singleItemValues;
  if (total === 0) return null;

  const priceTokens = candidateTokens.filter(({ raw, money }) => (money ?? 0) > 0 && !/^\d{1,2}$/.test(raw));
  const quantityTokens = candidateTokens.filter(
    (token) => !priceTokens.includes(token) && (token.quantity ?? 0) > 0,
  );
  if (priceTokens.length > 0) {
    const hasUnreadableWord = candidateTokens.some(
      ({ money, quantity }) => money === null && quantity === null,
    );
    const hasOnlyOnePrice =
      priceTokens.every(({ money }) => money === total) || (hasUnreadableWord && priceTokens.length === 1);
    if (hasOnlyOnePrice) return singleItemValues;
    return quantityTokens.length > 0 ? 'conflict' : null;
  }
  const [quantityToken, ...others] = quantityTokens;
  if (!quantityToken) return singleItemValues;
  if (others.length > 0) return null;
  const unitPrice = total / quantityToken.quantity!;
  return Number.isSafeInteger(unitPrice)
    ? { quantity: quantityToken.quantity!, unit: unitPrice, total, showsUnitPrice: false }
    : 'conflict';
}
