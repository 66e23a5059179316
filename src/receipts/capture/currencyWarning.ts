import { normalizeReceiptLabel } from '../parser/normalizeReceiptLabel';

const FOREIGN_CURRENCY =
  'Hóa đơn có dấu hiệu dùng ngoại tệ. TanDry chưa hỗ trợ chuyển hóa đơn này thành giao dịch VND; không tự quy đổi số tiền.';
const DECIMAL_AMOUNT =
  'Hóa đơn có số tiền thập phân. Hãy kiểm tra tiền tệ; không tự làm tròn hoặc chuyển thành VND.';

const codes =
  'AED|AFN|AOA|ARS|AUD|AZN|BBD|BDT|BGN|BHD|BIF|BND|BRL|BSD|BTN|BWP|BYN|BZD|CAD|CDF|CHF|CLP|CNH|CNY|CRC|CVE|CZK|DJF|DKK|DOP|DZD|EGP|ERN|ETB|EUR|FJD|FKP|GBP|GHS|GIP|GMD|GNF|GTQ|GYD|HNL|HRK|HTG|HUF|IDR|ILS|IQD|IRR|ISK|JMD|JOD|JPY|KES|KGS|KHR|KMF|KPW|KRW|KWD|KYD|KZT|LAK|LBP|LKR|LRD|LSL|LYD|MDL|MGA|MKD|MMK|MNT|MRU|MUR|MVR|MWK|MXN|MYR|MZN|NAD|NGN|NIO|NOK|NPR|NZD|OMR|PAB|PGK|PHP|PKR|PLN|PYG|QAR|RMB|RSD|RUB|RWF|SAR|SBD|SCR|SDG|SEK|SHP|SLE|SLL|SRD|SSP|STN|SYP|SZL|THB|TJS|TMT|TND|TWD|TZS|UAH|UGX|USD|UYU|UZS|VES|VUV|WST|XAF|XCD|XOF|XPF|YER|ZAR|ZMW|ZWG|ZWL';
/** Codes that mean something else on Vietnamese slips: minced meat, a household business, a blood test, a wire. */
const vietnameseCodes = 'AMD|ANG|AWG|BAM|BMD|COP|HKD|INR|SGD|TTD';
/** Codes that are English words as well count in upper case only. "RON 95" is petrol. */
const wordLikeCodes = String.raw`ALL|BOB|CUP|GEL|MAD|MOP|PEN|RON(?![ \t-]*9\d(?![.,]?\d))|SOS|SVC|TOP|TRY`;
const localWords = 'Rp|RM|Kr|Fr|zł|Kč|Ft|lei';
/** The last digit of an amount, and what may stand between it and its currency. */
const amount = String.raw`\d[., ]*(?:\t[ \t]*)?`;
const beforeAmount = String.raw`[ \t]*(?:[:.][ \t]*)?\d`;
/** "FT264543161626" is a transfer and "SGD367812" a contract: nobody glues a currency to that many digits. */
const noCode = String.raw`(?!\d{6})`;
/** Accented letters go on with a word too: "\b" knows plain ones only. */
const wordEnd = String.raw`(?![\p{L}\d_])`;

const besideAmount = (words: string, flags: string) =>
  new RegExp(String.raw`\b(?:${words})${noCode}${beforeAmount}|${amount}\b(?:${words})${wordEnd}`, flags);

const clearSigns = [
  besideAmount(codes, 'iu'),
  // Every currency sign but the dong's.
  new RegExp(String.raw`(?!₫)\p{Sc}[ \t]*\d|${amount}(?!₫)\p{Sc}`, 'u'),
];
const wordLikeSigns = [
  besideAmount(vietnameseCodes, 'iu'),
  besideAmount(wordLikeCodes, 'u'),
  new RegExp(
    String.raw`\b(?:${localWords})${noCode}\.?[ \t]*\d|${amount}\b(?:${localWords})${wordEnd}`,
    'iu',
  ),
];

/** With an amount in whole thousands on its line, it makes the receipt one in dong. */
const vietnameseSum = /\b(?:tong|thanh toan|thanh tien|phai tra|can tra)\b/;
const dongSign = /\d{3} ?(?:đ|₫|vnd)(?!\p{L})/iu;
const wholeDong = /(?:\d[.,]\d{3}|(?:^|[^\d.,])\d{4,})(?![.,]?\d)/;

const moneyWord =
  /(?:total|amount\s*due|tổng|thanh\s*toán|tong|thanh\s*toan|đơn\s*giá|don\s*gia|thành\s*tiền|thanh\s*tien)/i;
const fraction = /(?:^|\s)\d+(?:[.,]\d{3})*[.,](?!0{1,2}(?:\D|$))\d{1,2}(?=\s|$)/;
const fractionAtEnd = /\s(\d+(?:[.,]\d{3})*[.,]\d{1,2})(?:\s*(?:₫|đ|VND))?(?:\s*[.,;:])?\s*$/i;
const quantityMarker = /(?:^|\s)(?:x|×|sl|số\s*lượng|so\s*luong|qty|quantity)(?:\s*:)?$/i;
const notMoney =
  /^(?:sl|số\s*lượng|so\s*luong|qty|quantity|weight|trọng\s*lượng|trong\s*luong|ngày|ngay|date|thời\s*gian|thoi\s*gian|giờ|gio|time|tel|phone|điện\s*thoại|dien\s*thoai|địa\s*chỉ|dia\s*chi|address|mã|ma|hóa\s*đơn|hoa\s*don|invoice)(?:\s|:|$)/i;
/** "01.10.2020 09.04" */
const timeOfDay = /(\d[./-]\d{1,2}[./-]\d{2,4})\s+\d{1,2}\.\d{2}(?=\s|$)/g;

/** What keeps a receipt from becoming a transaction in dong: another currency, or amounts with a fraction. */
export function receiptCurrencyWarning(rawText: string | null | undefined): string | null {
  if (!rawText) return null;
  const shows = (sign: RegExp) => sign.test(rawText);
  const lines = rawText.split(/\r?\n/);
  // Once its sum is in dong, "KEM CUP 90ML" names a thing, and "Số lít: 3,25" measures one.
  const isInDong = (line: string) =>
    wholeDong.test(line) && (dongSign.test(line) || vietnameseSum.test(normalizeReceiptLabel(line)));
  if (lines.some(isInDong)) {
    return clearSigns.some(shows) ? FOREIGN_CURRENCY : null;
  }
  if ([...clearSigns, ...wordLikeSigns].some(shows)) return FOREIGN_CURRENCY;
  return lines.some(hasDecimalAmount) ? DECIMAL_AMOUNT : null;
}

function hasDecimalAmount(text: string): boolean {
  const line = text.replace(timeOfDay, '$1');
  if (moneyWord.test(line) && fraction.test(line)) return true;
  const found = fractionAtEnd.exec(line);
  if (!found || /[.,]0{1,2}$/.test(found[1]!)) return false;
  const label = line.slice(0, found.index).trim();
  return /\p{L}/u.test(label) && !quantityMarker.test(label) && !notMoney.test(label);
}
