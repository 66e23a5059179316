import { createSeededRandom, pickRandomInteger, pickRandomItem } from '@/testing/random';
import { canAttachReceipt } from './canAttachReceipt';
import { parseReceiptLines, parseReceiptText } from './parseReceipt';
import type { ReceiptOcrLine } from './receiptTypes';

const fragments = [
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

/** Counts how often patterns are searched for, and measures the longest text that is searched. */
function countSearches(action: () => void): { count: number; longest: number } {
  const searches = { count: 0, longest: 0 };
  const exec = RegExp.prototype.exec;
  RegExp.prototype.exec = function (text) {
    searches.count += 1;
    searches.longest = Math.max(searches.longest, text.length);
    return exec.call(this, text);
  };
  try {
    action();
  } finally {
    RegExp.prototype.exec = exec;
  }
  return searches;
}

test('parses very long lines quickly', () => {
  for (const fragment of fragments) {
    const text = `Bánh mì ${fragment.repeat(20_000)}!`;
    const { count, longest } = countSearches(() => parseReceiptText(text));
    expect(longest).toBeLessThan(2_000);
    expect(count).toBeLessThan(5_000);
  }
});

test('returns a valid result for random text', () => {
  const random = createSeededRandom(7);
  const randomText = () =>
    Array.from({ length: pickRandomInteger(random, 1, 6) }, () => pickRandomItem(random, fragments)).join('');
  const sometimes = <T>(value: T) => (random() < 0.1 ? undefined : value);
  const randomEdge = () =>
    sometimes(
      pickRandomItem(random, [
        pickRandomInteger(random, -50, 900),
        pickRandomInteger(random, 0, 60) * 15,
        Number.NaN,
      ]),
    );
  const randomLine = (): ReceiptOcrLine => {
    const [left, top] = [randomEdge(), randomEdge()];
    const [right, bottom] = [
      (left ?? 0) + pickRandomInteger(random, -5, 300),
      (top ?? 0) + pickRandomInteger(random, -5, 40),
    ];
    const text = randomText();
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
      angle: randomEdge(),
      confidence: sometimes(pickRandomItem(random, [0.3, 0.9, 7])),
      elements,
    };
  };
  for (let run = 0; run < 150; run += 1) {
    const lines = Array.from({ length: pickRandomInteger(random, 0, 40) }, randomLine);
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
