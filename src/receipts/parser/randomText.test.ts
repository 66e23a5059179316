import { between, pick, seededRandom } from '@/testing/random';
import { canAttachReceipt } from './canAttachReceipt';
import { parseReceiptLines, parseReceiptText } from './parseReceipt';
import type { ReceiptOcrLine } from './receiptTypes';

const scraps = [
  ...[
    ' ',
    '\t',
    '\u00a0',
    '1',
    '0',
    '1 ',
    '111.',
    '1 111',
    '12/',
    '1:1',
    '1x',
    ' 1 x 1 ',
    '(',
    '(a',
    ')',
    '|1',
    '~',
    '-',
  ],
  ...[
    'a',
    'a ',
    'ạ\u0301',
    'đ1.111',
    '@',
    'a@a.',
    '%',
    'x',
    'o',
    '\ud83d',
    '🧾',
    'vnd ',
    'tổng ',
    'tong cong ',
    'ten gia ',
  ],
  ...[
    'SL',
    'Đơn giá',
    'Thành tiền',
    'Tên hàng',
    'Tiền thuế:',
    'Tiền hàng:',
    'Tiền thanh toán:',
    'Tổng cộng',
    '25.000',
    '2',
  ],
];

/** Runs the work and tells what the patterns had to do: how often they searched, and the longest text among them. */
function searches(work: () => void): { count: number; longest: number } {
  const seen = { count: 0, longest: 0 };
  const exec = RegExp.prototype.exec;
  RegExp.prototype.exec = function (text) {
    seen.count += 1;
    seen.longest = Math.max(seen.longest, text.length);
    return exec.call(this, text);
  };
  try {
    work();
  } finally {
    RegExp.prototype.exec = exec;
  }
  return seen;
}

test('no text makes a pattern run away', () => {
  for (const scrap of scraps) {
    const text = `Bánh mì ${scrap.repeat(20_000)}!`;
    const { count, longest } = searches(() => parseReceiptText(text));
    expect(longest).toBeLessThan(2_000);
    expect(count).toBeLessThan(5_000);
  }
});

test('any heap of scraps gives a sound reading', () => {
  const random = seededRandom(7);
  const scrapText = () => Array.from({ length: between(random, 1, 6) }, () => pick(random, scraps)).join('');
  const maybe = <T>(value: T) => (random() < 0.1 ? undefined : value);
  const edge = () =>
    maybe(pick(random, [between(random, -50, 900), between(random, 0, 60) * 15, Number.NaN]));
  const scrapLine = (): ReceiptOcrLine => {
    const [left, top] = [edge(), edge()];
    const [right, bottom] = [(left ?? 0) + between(random, -5, 300), (top ?? 0) + between(random, -5, 40)];
    const text = scrapText();
    const elements = text.split(' ').map((word, at) => ({
      text: word,
      left: (left ?? 0) + at * 40,
      top: top ?? 0,
      right: (left ?? 0) + at * 40 + 35,
      bottom,
    }));
    return {
      text,
      left,
      top,
      right,
      bottom,
      angle: edge(),
      confidence: maybe(pick(random, [0.3, 0.9, 7])),
      elements,
    };
  };
  for (let run = 0; run < 150; run += 1) {
    const lines = Array.from({ length: between(random, 0, 40) }, scrapLine);
    const before = JSON.stringify(lines);
    const draft = parseReceiptLines(lines);
    expect(JSON.stringify(lines)).toBe(before);
    expect(draft.needsReview).toBe(draft.reviewReason !== null);
    expect(draft.amount ?? 1).toBeGreaterThan(0);
    for (const { name, quantity, unitPrice, total, confidence } of draft.lineItems) {
      expect(name.length).toBeGreaterThanOrEqual(3);
      expect(Math.abs(quantity * unitPrice - total)).toBeLessThanOrEqual(1);
      expect(confidence).toBeLessThanOrEqual(1);
    }
    canAttachReceipt(draft);
  }
});
