import { parseReceiptLines, parseReceiptText } from '@/src/receipts/parser/parseReceipt';
import { ocrLinesFromText } from '@/testing/ocrLinesFromText';

const productNames = [
  'Sữa tươi có đường',
  'Mì tôm chua cay',
  'Nước mắm cá cơm',
  'Đường cát trắng',
  'Khăn giấy lụa',
];

/** Returns the text of a receipt with about 100 lines. Each id gives different product names. */
function createReceiptText(id: number): string {
  const items = Array.from({ length: 22 }, (_, index) => {
    const [quantity, price] = [1 + (index % 3), 10 + index];
    const productName = `${productNames[index % productNames.length]} ${id}/${index}`;
    return `${productName.padEnd(30)}${quantity}   ${price}.000   ${String(quantity * price).padStart(6)}.000`;
  });
  return `
          SIÊU THỊ MINH AN
          HÓA ĐƠN BÁN LẺ
Ngày: 12/05/2024     Thu ngân: Lan
Tên hàng                      SL  Đơn giá  Thành tiền
${items.join('\n')}
Tổng cộng                                 999.000
Cảm ơn quý khách`;
}

async function measureMedian<Input>(inputs: Input[], parse: (input: Input) => unknown): Promise<string> {
  const readingTimes = inputs.map((input) => {
    const start = performance.now();
    parse(input);
    return performance.now() - start;
  });
  const [first] = readingTimes;
  const median = readingTimes.sort((a, b) => a - b)[Math.floor(readingTimes.length / 2)];
  return `${median!.toFixed(1)} ms, the first time ${first!.toFixed(1)} ms`;
}

const receiptTexts = Array.from({ length: 60 }, (_, id) => createReceiptText(id));

export const benchmarks: { name: string; run(): Promise<string> }[] = [
  {
    name: 'receipt with 100 lines: parse a straight photo',
    run: () =>
      measureMedian(
        receiptTexts.map((receiptText) => ocrLinesFromText(receiptText)),
        parseReceiptLines,
      ),
  },
  {
    name: 'receipt with 100 lines: parse a photo tilted by 4 degrees',
    run: () =>
      measureMedian(
        receiptTexts.map((receiptText) => ocrLinesFromText(receiptText.replaceAll('/', '.'), { tilt: 4 })),
        parseReceiptLines,
      ),
  },
  {
    name: 'receipt with 100 lines: parse the stored raw text',
    run: () =>
      measureMedian(
        receiptTexts.map((receiptText) => parseReceiptLines(ocrLinesFromText(receiptText)).rawText),
        parseReceiptText,
      ),
  },
];
