import { parseReceiptLines, parseReceiptText } from '@/src/receipts/parser/parseReceipt';
import { receiptPaper } from '@/testing/ocrLinesFromText';

const goods = ['Sữa tươi có đường', 'Mì tôm chua cay', 'Nước mắm cá cơm', 'Đường cát trắng', 'Khăn giấy lụa'];

/** About 100 lines, with names that no earlier receipt had. */
function supermarketReceipt(id: number): string {
  const items = Array.from({ length: 22 }, (_, at) => {
    const [quantity, price] = [1 + (at % 3), 10 + at];
    const name = `${goods[at % goods.length]} ${id}/${at}`;
    return `${name.padEnd(30)}${quantity}   ${price}.000   ${String(quantity * price).padStart(6)}.000`;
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

async function time<Input>(inputs: Input[], read: (input: Input) => unknown): Promise<string> {
  const times = inputs.map((input) => {
    const start = performance.now();
    read(input);
    return performance.now() - start;
  });
  const [first] = times;
  const middle = times.sort((a, b) => a - b)[Math.floor(times.length / 2)];
  return `${middle!.toFixed(1)} ms, the first time ${first!.toFixed(1)} ms`;
}

const drawings = Array.from({ length: 60 }, (_, id) => supermarketReceipt(id));

export const rows: { name: string; run(): Promise<string> }[] = [
  {
    name: 'a receipt of 100 lines: read from a straight photo',
    run: () =>
      time(
        drawings.map((drawing) => receiptPaper(drawing)),
        parseReceiptLines,
      ),
  },
  {
    name: 'a receipt of 100 lines: read from a photo tilted by 4 degrees',
    run: () =>
      time(
        drawings.map((drawing) => receiptPaper(drawing.replaceAll('/', '.'), { tilt: 4 })),
        parseReceiptLines,
      ),
  },
  {
    name: 'a receipt of 100 lines: read again from its raw text',
    run: () =>
      time(
        drawings.map((drawing) => parseReceiptLines(receiptPaper(drawing)).rawText),
        parseReceiptText,
      ),
  },
];
