import { receiptPaper } from '@/testing/ocrLinesFromText';
import type { ReceiptOcrLine } from '../parser/receiptTypes';
import { type ReceiptOcrEngine, type ReceiptOcrReading, scanReceiptSession } from './scanReceiptSession';

const receipt = receiptPaper(`
        CỬA HÀNG MINH AN
        HÓA ĐƠN BÁN LẺ
Ngày: 12/05/2024
Bánh mì          2   15.000    30.000
Tổng cộng:                     30.000`);
const turnedBy = (angle: number) => receipt.map((line) => ({ ...line, angle }));

/** Answers with the given readings in turn; each call takes a second. */
function engineWith(
  readings: Partial<Record<'inspect' | 'direction' | 'inspectWhole' | 'crop', ReceiptOcrLine[][]>>,
) {
  const calls: string[] = [];
  const clock = { now: 0 };
  const size = { width: 1000, height: 2000 };
  const next = (kind: keyof typeof readings) => async (): Promise<ReceiptOcrReading> => {
    calls.push(kind);
    clock.now += 1000;
    const lines = readings[kind]?.shift();
    if (!lines) throw new Error(`${kind} failed`);
    return { lines, durationMs: 900 };
  };
  const engine: ReceiptOcrEngine = {
    async open() {
      calls.push('open');
      return { id: 'photo' };
    },
    async select(_, rotation) {
      calls.push(`select ${rotation}`);
      return size;
    },
    inspect: next('inspect'),
    direction: next('direction'),
    ...(readings.inspectWhole && { inspectWhole: next('inspectWhole') }),
    crop: next('crop'),
    async close() {
      calls.push('close');
    },
  };
  const scan = (signal?: AbortSignal) =>
    scanReceiptSession('file:///photo.jpg', engine, () => clock.now, signal);
  return { engine, calls, clock, scan };
}

it('reads an upright photo once', async () => {
  const { scan, calls } = engineWith({ inspect: [receipt] });
  const { draft, stats, budgetExceeded } = await scan();
  expect(draft).toMatchObject({ merchant: 'CỬA HÀNG MINH AN', amount: 30_000, needsReview: false });
  expect(calls).toEqual(['open', 'select 0', 'inspect', 'close']);
  expect(stats).toMatchObject({ fullReads: 1, inspections: 0, nativeMs: 900, phases: { inspect: 1000 } });
  expect(budgetExceeded).toBe(false);
});

it('turns the photo when its lines, or a second look, say so', async () => {
  const sideways = engineWith({ inspect: [turnedBy(92), receipt] });
  expect((await sideways.scan()).draft.amount).toBe(30_000);
  expect(sideways.calls).toEqual(['open', 'select 0', 'inspect', 'select 270', 'inspect', 'close']);

  const unclear = engineWith({ inspect: [turnedBy(45), receipt], direction: [turnedBy(180)] });
  const { draft, stats } = await unclear.scan();
  expect(unclear.calls).toEqual([
    'open',
    'select 0',
    'inspect',
    'direction',
    'select 180',
    'inspect',
    'close',
  ]);
  expect(stats).toMatchObject({ fullReads: 2, inspections: 1 });
  expect(draft.needsReview).toBe(false);
});

it('tells when it cannot be sure of the direction', async () => {
  const { scan } = engineWith({ inspect: [turnedBy(45)], direction: [turnedBy(45)] });
  expect((await scan()).draft).toMatchObject({
    amount: 30_000,
    needsReview: true,
    reviewReason: 'Không xác định chắc hướng ảnh. Hãy kiểm tra các trường trước khi tiếp tục.',
  });
});

const withoutTotal = receiptPaper(`
        CỬA HÀNG MINH AN
        HÓA ĐƠN BÁN LẺ
Ngày: 12/05/2024
Bánh mì          2   15.000    30.000
Tổng cộng:`);

it('looks again at the band around a total without an amount', async () => {
  const band = [
    { text: 'Tổng cộng: 30.000', left: 0, top: 40, right: 400, bottom: 64, confidence: 0.9, angle: 0 },
  ];
  const { scan, calls } = engineWith({ inspect: [withoutTotal], crop: [band] });
  const { draft, stats } = await scan();
  expect(draft.amount).toBe(30_000);
  expect(calls.filter((call) => call === 'crop')).toHaveLength(1);
  expect(stats.summaryReads).toBe(1);
});

it('keeps what it has when the closer look fails', async () => {
  const { draft } = await engineWith({ inspect: [withoutTotal] }).scan();
  expect(draft).toMatchObject({ amount: null, merchant: 'CỬA HÀNG MINH AN' });
});

it('reads the whole photo where the paper cut out of it shows no total', async () => {
  const lost = engineWith({ inspect: [withoutTotal], inspectWhole: [receipt] });
  const { draft, stats } = await lost.scan();
  expect(draft).toMatchObject({ amount: 30_000, needsReview: false });
  expect(lost.calls).toEqual(['open', 'select 0', 'inspect', 'crop', 'inspectWhole', 'close']);
  expect(stats.fullReads).toBe(2);

  const blank = engineWith({ inspect: [[]], direction: [[]], inspectWhole: [receipt] });
  expect((await blank.scan()).draft.amount).toBe(30_000);
  const needless = engineWith({ inspect: [receipt], inspectWhole: [receipt] });
  await needless.scan();
  expect(needless.calls).not.toContain('inspectWhole');
  const failing = engineWith({ inspect: [withoutTotal], inspectWhole: [] });
  expect((await failing.scan()).draft).toMatchObject({ amount: null, merchant: 'CỬA HÀNG MINH AN' });
});

it.each([
  ['the same', '186.000', false],
  ['another digit', '185.000', true],
])(
  'asks about a total that nothing confirms unless a closer look shows it again: %s',
  async (_, seen, asks) => {
    const paper = receiptPaper(`
        NHÀ THUỐC MINH AN
Ngày: 12/05/2024
Tổng cộng:                    186.000`);
    // Only a reader that cleans the paper may have changed a digit.
    const { scan, calls } = engineWith({ inspect: [paper], inspectWhole: [], crop: [receiptPaper(seen)] });
    expect((await scan()).draft).toMatchObject({ amount: 186_000, needsReview: asks });
    expect(calls).toEqual(['open', 'select 0', 'inspect', 'crop', 'close']);
  },
);

it('believes no total because it stands there twice: one print is misread in one way', async () => {
  const paper = receiptPaper(`
        NHÀ THUỐC MINH AN
Ngày: 12/05/2024
Tổng cộng:                    186.000
Thẻ:                          186.000`);
  const { scan } = engineWith({ inspect: [paper], inspectWhole: [], crop: [receiptPaper('185.000')] });
  expect((await scan()).draft.needsReview).toBe(true);
});

it('works out a total that no closer look gives a name', async () => {
  const paper = receiptPaper(`
        TIỆM TRÀ MINH AN
Ngày: 12/05/2024
Trà đào                        30.000
Bánh flan                      25.000
Quý khách trả                  55.000`);
  const { scan, calls } = engineWith({ inspect: [paper], inspectWhole: [paper] });
  expect((await scan()).draft).toMatchObject({ amount: 55_000, needsReview: true });
  expect(calls).toContain('inspectWhole');
});

const itemTable = (rows: string) =>
  receiptPaper(`
CỬA HÀNG MINH AN
Mặt hàng       SL   Đơn giá   Thành tiền
${rows}
Tổng cộng:                    70.000`);
const oneRow = 'Bánh mì        2    15.000    30.000';

it.each([
  ['more items with the same total', `${oneRow}\nNước cam       1    40.000    40.000`, 2],
  ['no more items', oneRow, 1],
])('reads an item table that does not add up again: %s', async (_, rows, expected) => {
  // The closer look sees the table's band alone; its lines count from the band's top.
  const closer = itemTable(rows).slice(1, -1);
  const { scan, calls } = engineWith({ inspect: [itemTable(`${oneRow}\nNước cam`)], crop: [closer] });
  const { draft } = await scan();
  expect(calls).toContain('crop');
  expect(draft.amount).toBe(70_000);
  expect(draft.lineItems).toHaveLength(expected);
});

it('returns the best it has when time runs out, and fails only before the first reading', async () => {
  const late = engineWith({ inspect: [turnedBy(90)] });
  const inspect = late.engine.inspect;
  late.engine.inspect = (...details) => {
    late.clock.now += 20_000;
    return inspect(...details);
  };
  expect(await late.scan()).toMatchObject({
    budgetExceeded: true,
    draft: {
      amount: 30_000,
      reviewReason: 'Đã hết thời gian đọc chi tiết. Hãy kiểm tra kết quả hoặc chụp lại ảnh rõ hơn.',
    },
  });
  expect(late.calls).toEqual(['open', 'select 0', 'inspect', 'close']);

  const stuck = engineWith({});
  stuck.engine.open = async () => {
    stuck.clock.now += 20_000;
    return { id: 'photo' };
  };
  await expect(stuck.scan()).rejects.toThrow('OCR_TIMEOUT');
  expect(stuck.calls).toEqual(['close']);
});

it('closes the photo when it is cancelled or the recogniser fails', async () => {
  const cancelled = engineWith({ inspect: [receipt] });
  const abort = new AbortController();
  const running = cancelled.scan(abort.signal);
  abort.abort();
  await expect(running).rejects.toThrow('OCR_CANCELLED');
  expect(cancelled.calls.at(-1)).toBe('close');

  const broken = engineWith({});
  await expect(broken.scan()).rejects.toThrow('inspect failed');
  expect(broken.calls.at(-1)).toBe('close');
});
