import { addsUp } from '../itemRow';
import { lettersOf } from '../letters';
import { parseReceiptItemMoney } from '../money';
import {
  decimal,
  isPossibleQuantity,
  isUnitAlone,
  quantityBeforeUnit,
  withoutCountedUnit,
} from '../quantities';

/** One number word beside an item's name. */
export interface ReceiptValueToken {
  /** The word as written. */
  raw: string;
  /** Its amount, below 0 for a printed minus; none when it is no amount. */
  money: number | null;
  /** Its value as a quantity; none when it cannot be one. */
  quantity: number | null;
}

const shortNumber = /^\d{1,4}(?:[.,]\d{1,3})?$/;
const numericWord = /^-?\d[\d.,]*$/;
/** Long runs of digits are codes, phone and card numbers. */
const code = /^\d{8,}$/;
/** Zeros that were read as letters: "OO". */
const misreadZeros = /^[oOcCGQD]{2,3}[.,]?$/;

/** The numbers of a text that holds nothing else; none for any other text. */
export function tokensOf(text: string): ReceiptValueToken[] | null {
  const values = withoutCountedUnit(withoutRemark(text.trim()))
    .replace(/(?:vnd|đ|₫)$/i, '')
    .trim();
  if (!/\d/.test(values)) return null;
  if (code.test(values)) return [];
  const counted = quantityBeforeUnit(values);
  if (counted !== null) return [numberToken(counted)];
  if (/^[\d.,\s]+$/.test(values) && parseReceiptItemMoney(values) !== null) return [numberToken(values)];

  const tokens = valueWords(values)
    .filter((word) => !code.test(word))
    .map(wordToken);
  return tokens.every((token) => token !== null) ? tokens : null;
}

/** Takes off a closing remark with letters, such as "(VAT 8%)", also when its end was not read. */
function withoutRemark(text: string): string {
  const start = text.lastIndexOf('(');
  const remark = start < 0 ? '' : text.slice(start);
  return /^\([^)]*\)?$/.test(remark) && /[A-Za-z]/.test(remark) ? text.slice(0, start).trim() : text;
}

/** The words without a leading unit and without times signs, when numbers remain: "chai 2 x 15.000". */
function valueWords(text: string): string[] {
  const words = text.split(/\s+/);
  const hasUnit = isUnitAlone(words[0]!);
  const numbers = words.slice(hasUnit ? 1 : 0).filter((word) => !/^[xX×*]$/.test(word));
  const isShorter = numbers.length < words.length && numbers.length >= 2;
  return isShorter && numbers.every((word) => numericWord.test(word)) ? numbers : words;
}

function wordToken(word: string): ReceiptValueToken | null {
  if (numericWord.test(word)) {
    const { money } = numberToken(word.replace('-', ''));
    if (word.startsWith('-')) return { raw: word, money: money === null ? null : -money, quantity: null };
    return numberToken(word);
  }
  const isNoise = /\d/.test(word) && lettersOf(word).length <= 2 && word.length <= 8;
  return isNoise || misreadZeros.test(word) ? { raw: word, money: null, quantity: null } : null;
}

function numberToken(raw: string): ReceiptValueToken {
  return {
    raw,
    money: parseReceiptItemMoney(raw),
    quantity: shortNumber.test(raw) ? decimal(raw) : null,
  };
}

export interface RowReading {
  quantity: number;
  unit: number;
  total: number;
  /** The receipt shows quantity and unit price; else one of them was assumed. */
  isObserved: boolean;
}

/** Solves quantity × unit price = amount from the numbers right of a name and the ones left of it. */
export function readValues(
  right: ReceiptValueToken[],
  left: ReceiptValueToken[],
): RowReading | 'conflict' | null {
  const total = right.at(-1)?.money ?? -1;
  if (total < 0) return null;
  const pool = [...left, ...right.slice(0, -1)];
  const oneUnit = { quantity: 1, unit: total, total, isObserved: false };

  for (const a of pool) {
    for (const b of pool) {
      if (a === b || a.quantity === null || b.money === null || b.money < 0) continue;
      if (!isPossibleQuantity(a.quantity) || !addsUp(a.quantity, b.money, total)) continue;
      if (total > 0 || b.money === 0) return { quantity: a.quantity, unit: b.money, total, isObserved: true };
    }
  }
  const discount = pool.find(({ money }) => money !== null && money < 0)?.money;
  const isDiscounted = (a: ReceiptValueToken, b: ReceiptValueToken) =>
    a !== b &&
    (a.quantity ?? 0) > 0 &&
    (b.money ?? 0) > 0 &&
    addsUp(a.quantity!, b.money!, total - discount!);
  if (discount && pool.some((a) => pool.some((b) => isDiscounted(a, b)))) return oneUnit;
  if (total === 0) return null;

  const prices = pool.filter(({ raw, money }) => (money ?? 0) > 0 && !/^\d{1,2}$/.test(raw));
  const quantities = pool.filter((token) => !prices.includes(token) && (token.quantity ?? 0) > 0);
  if (prices.length > 0) {
    const hasNoise = pool.some(({ money, quantity }) => money === null && quantity === null);
    const isPlain = prices.every(({ money }) => money === total) || (hasNoise && prices.length === 1);
    if (isPlain) return oneUnit;
    return quantities.length > 0 ? 'conflict' : null;
  }
  const [counted, ...others] = quantities;
  if (!counted) return oneUnit;
  if (others.length > 0) return null;
  const unit = total / counted.quantity!;
  return Number.isSafeInteger(unit)
    ? { quantity: counted.quantity!, unit, total, isObserved: false }
    : 'conflict';
}
