import { normalizeReceiptLabel } from '../parser/normalizeReceiptLabel';

const FOREIGN_CURRENCY_MESSAGE =
  'Hóa đơn có dấu hiệu dùng ngoại tệ. TanDry chưa hỗ trợ chuyển hóa đơn này thành giao dịch VND; không tự quy đổi số tiền.';
const DECIMAL_AMOUNT_MESSAGE =
  'Hóa đơn có số tiền thập phân. Hãy kiểm tra tiền tệ; không tự làm tròn hoặc chuyển thành VND.';

const foreignCurrencyCodes =
  'AED|AFN|AOA|ARS|AUD|AZN|BBD|BDT|BGN|BHD|BIF|BND|BRL|BSD|BTN|BWP|BYN|BZD|CAD|CDF|CHF|CLP|CNH|CNY|CRC|CVE|CZK|DJF|DKK|DOP|DZD|EGP|ERN|ETB|EUR|FJD|FKP|GBP|GHS|GIP|GMD|GNF|GTQ|GYD|HNL|HRK|HTG|HUF|IDR|ILS|IQD|IRR|ISK|JMD|JOD|JPY|KES|KGS|KHR|KMF|KPW|KRW|KWD|KYD|KZT|LAK|LBP|LKR|LRD|LSL|LYD|MDL|MGA|MKD|MMK|MNT|MRU|MUR|MVR|MWK|MXN|MYR|MZN|NAD|NGN|NIO|NOK|NPR|NZD|OMR|PAB|PGK|PHP|PKR|PLN|PYG|QAR|RMB|RSD|RUB|RWF|SAR|SBD|SCR|SDG|SEK|SHP|SLE|SLL|SRD|SSP|STN|SYP|SZL|THB|TJS|TMT|TND|TWD|TZS|UAH|UGX|USD|UYU|UZS|VES|VUV|WST|XAF|XCD|XOF|XPF|YER|ZAR|ZMW|ZWG|ZWL';
/** Currency codes that mean something else on Vietnamese receipts. For example, "HKD" can mean "household business". */
const currencyCodesWithVietnameseMeaning = 'AMD|ANG|AWG|BAM|BMD|COP|HKD|INR|SGD|TTD';
/** These currency codes are also words or names. For example, "RON 95" is a type of gasoline. */
const currencyCodesWithEnglishMeaning = String.raw`ALL|BOB|CUP|GEL|MAD|MOP|PEN|RON(?![ \t-]*9\d(?![.,]?\d))|SOS|SVC|TOP|TRY`;
const foreignCurrencyAbbreviations = 'Rp|RM|Kr|Fr|zł|Kč|Ft|lei';
/** Matches the last digit of an amount and the space after it, for example the "5 " in "25 USD". */
const amountBeforeCurrency = String.raw`\d[., ]*(?:\t[ \t]*)?`;
const amountAfterCurrency = String.raw`[ \t]*(?:[:.][ \t]*)?\d`;
/** "SGD367812" is a contract number, not an amount of money. */
const notBeforeSixDigits = String.raw`(?!\d{6})`;
/** Matches the end of a word. "\b" doesn't work after letters with accents. */
const wordEnd = String.raw`(?![\p{L}\d_])`;

const createCurrencyPattern = (currencies: string, flags: string) =>
  new RegExp(
    String.raw`\b(?:${currencies})${notBeforeSixDigits}${amountAfterCurrency}|${amountBeforeCurrency}\b(?:${currencies})${wordEnd}`,
    flags,
  );

const unambiguousCurrencyPatterns = [
  createCurrencyPattern(foreignCurrencyCodes, 'iu'),
  // Matches an amount with any currency sign except ₫.
  new RegExp(String.raw`(?!₫)\p{Sc}[ \t]*\d|${amountBeforeCurrency}(?!₫)\p{Sc}`, 'u'),
];
const ambiguousCurrencyPatterns = [
  createCurrencyPattern(currencyCodesWithVietnameseMeaning, 'iu'),
  createCurrencyPattern(currencyCodesWithEnglishMeaning, 'u'),
  new RegExp(
    String.raw`\b(?:${foreignCurrencyAbbreviations})${notBeforeSixDigits}\.?[ \t]*\d|${amountBeforeCurrency}\b(?:${foreignCurrencyAbbreviations})${wordEnd}`,
    'iu',
  ),
];

/** If a line has one of these labels and an amount of at least 1,000, the receipt is in Vietnamese dong. */
const vietnameseTotalLabel = /\b(?:tong|thanh toan|thanh tien|phai tra|can tra)\b/;
const amountWithDongSign = /\d{3} ?(?:đ|₫|vnd)(?!\p{L})/iu;
const wholeDongAmount = /(?:\d[.,]\d{3}|(?:^|[^\d.,])\d{4,})(?![.,]?\d)/;

const moneyLabel =
  /(?:total|amount\s*due|tổng|thanh\s*toán|tong|thanh\s*toan|đơn\s*giá|don\s*gia|thành\s*tiền|thanh\s*tien)/i;
const decimalAmount = /(?:^|\s)\d+(?:[.,]\d{3})*[.,](?!0{1,2}(?:\D|$))\d{1,2}(?=\s|$)/;
const decimalAmountAtEnd = /\s(\d+(?:[.,]\d{3})*[.,]\d{1,2})(?:\s*(?:₫|đ|VND))?(?:\s*[.,;:])?\s*$/i;
const quantityLabel = /(?:^|\s)(?:x|×|sl|số\s*lượng|so\s*luong|qty|quantity)(?:\s*:)?$/i;
const nonMoneyLabel =
  /^(?:sl|số\s*lượng|so\s*luong|qty|quantity|weight|trọng\s*lượng|trong\s*luong|ngày|ngay|date|thời\s*gian|thoi\s*gian|giờ|gio|time|tel|phone|điện\s*thoại|dien\s*thoai|địa\s*chỉ|dia\s*chi|address|mã|ma|hóa\s*đơn|hoa\s*don|invoice)(?:\s|:|$)/i;
/** Matches a date with a time, for example "01.10.2020 09.04". */
const dateWithTime = /(\d[./-]\d{1,2}[./-]\d{2,4})\s+\d{1,2}\.\d{2}(?=\s|$)/g;

/** Returns a warning if the receipt may not be in Vietnamese dong. */
export function receiptCurrencyWarning(rawText: string | null | undefined): string | null {
  if (!rawText) return null;
  const isFoundInText = (pattern: RegExp) => pattern.test(rawText);
  const lines = rawText.split(/\r?\n/);
  // True if the line shows an amount in Vietnamese dong.
  const isDongAmountLine = (line: string) =>
    wholeDongAmount.test(line) &&
    (amountWithDongSign.test(line) || vietnameseTotalLabel.test(normalizeReceiptLabel(line)));
  if (lines.some(isDongAmountLine)) {
    return unambiguousCurrencyPatterns.some(isFoundInText) ? FOREIGN_CURRENCY_MESSAGE : null;
  }
  if ([...unambiguousCurrencyPatterns, ...ambiguousCurrencyPatterns].some(isFoundInText))
    return FOREIGN_CURRENCY_MESSAGE;
  return lines.some(hasDecimalAmount) ? DECIMAL_AMOUNT_MESSAGE : null;
}

function hasDecimalAmount(text: string): boolean {
  const lineWithoutTime = text.replace(dateWithTime, '$1');
  if (moneyLabel.test(lineWithoutTime) && decimalAmount.test(lineWithoutTime)) return true;
  const match = decimalAmountAtEnd.exec(lineWithoutTime);
  if (!match || /[.,]0{1,2}$/.test(match[1]!)) return false;
  const labelBeforeAmount = lineWithoutTime.slice(0, match.index).trim();
  return (
    /\p{L}/u.test(labelBeforeAmount) &&
    !quantityLabel.test(labelBeforeAmount) &&
    !nonMoneyLabel.test(labelBeforeAmount)
  );
}
