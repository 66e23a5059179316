/*
 * Tests the whole scan against a scripted engine instead of a real text recognizer. `createEngine`
 * hands out prepared readings, records the order of calls and moves a fake clock, so time limits
 * can be tested without waiting. Most tests compare the resulting draft and the list of calls,
 * because the order and number of readings matter as much as the values. The receipts are plain
 * text turned into lines by `ocrLinesFromText`.
 */
import { ocrLinesFromText } from '@/testing/ocrLinesFromText';
import type { ReceiptOcrLine } from '../parser/receiptTypes';
import { type ReceiptOcrEngine, type ReceiptOcrReading, scanReceiptSession } from './scanReceiptSession';

/**
 * The one item costs 2 × 15.000 = 30.000, which equals the total, so the items confirm the amount.
 */
const receipt = ocrLinesFromText(`
        CỬA HÀNG MINH AN
        HÓA ĐƠN BÁN LẺ
Ngày: 12/05/2024
Bánh mì          2   15.000    30.000
Tổng cộng:                     30.000`);
/**
 * Simulates a rotated photo: the text stays readable and just the angle of each line changes.
 */
const withAngle = (angle: number) => receipt.map((line) => ({ ...line, angle }));

/** Returns the given readings one after another. Each call takes a second. */
function createEngine(
  readings: Partial<Record<'inspect' | 'direction' | 'inspectWhole' | 'crop', ReceiptOcrLine[][]>>,
) {
  const calls: string[] = [];
  const clock = { now: 0 };
  const size = { width: 1000, height: 2000 };
  // Readings are used up in order. A kind with no readings left throws, for example 'crop failed',
  // after the call was recorded and the clock moved, so failed calls cost time too.
  const next = (kind: keyof typeof readings) => async (): Promise<ReceiptOcrReading> => {
    calls.push(kind);
    clock.now += 1000;
    const lines = readings[kind]?.shift();
    if (!lines) throw new Error(`${kind} failed`);
    // Differs from the 1000 ms on the clock, so tests can tell the recognizer's own time from the
    // measured phase time.
    return { lines, durationMs: 900 };
  };
  // `inspectWhole` exists only if readings were given for it. An empty list is enough: the method
  // then exists, but each call fails.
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
  // The session gets the fake clock, so its time limit depends on `clock.now` alone.
  const scan = (signal?: AbortSignal) =>
    scanReceiptSession('file:///photo.jpg', engine, () => clock.now, signal);
  return { engine, calls, clock, scan };
}

it('reads an upright photo only once', async () => {
  const { scan, calls } = createEngine({ inspect: [receipt] });
  const { draft, stats, budgetExceeded } = await scan();
  expect(draft).toMatchObject({ merchant: 'CỬA HÀNG MINH AN', amount: 30_000, needsReview: false });
  expect(calls).toEqual(['open', 'select 0', 'inspect', 'close']);
  expect(stats).toMatchObject({ fullReads: 1, inspections: 0, nativeMs: 900, phases: { inspect: 1000 } });
  expect(budgetExceeded).toBe(false);
});

it("rotates the photo if its text isn't upright", async () => {
  // An angle of 92 counts as a quarter turn, which a clockwise rotation by 270 makes upright: 90 +
  // 270 = 360.
  const sideways = createEngine({ inspect: [withAngle(92), receipt] });
  expect((await sideways.scan()).draft.amount).toBe(30_000);
  expect(sideways.calls).toEqual(['open', 'select 0', 'inspect', 'select 270', 'inspect', 'close']);

  // 45 degrees lies between two quarter turns and gives no rotation, so the separate direction
  // reading decides. It counts as an inspection, not as a full read.
  const unclear = createEngine({ inspect: [withAngle(45), receipt], direction: [withAngle(180)] });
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

it('asks the user to check the receipt if its rotation is uncertain', async () => {
  // Neither reading gives a direction, so the photo isn't rotated. The amount is kept, but the
  // draft is marked.
  const { scan } = createEngine({ inspect: [withAngle(45)], direction: [withAngle(45)] });
  expect((await scan()).draft).toMatchObject({
    amount: 30_000,
    needsReview: true,
    reviewReason: 'Không xác định chắc hướng ảnh. Hãy kiểm tra các trường trước khi tiếp tục.',
  });
});

/**
 * The label of the total is there, but its number is missing, so the first reading gives no
 * amount.
 */
const withoutTotal = ocrLinesFromText(`
        CỬA HÀNG MINH AN
        HÓA ĐƠN BÁN LẺ
Ngày: 12/05/2024
Bánh mì          2   15.000    30.000
Tổng cộng:`);

it('reads the photo again if the total is missing', async () => {
  // These coordinates are relative to the cropped area. The scan moves them by the origin of the
  // area before merging.
  const band = [
    { text: 'Tổng cộng: 30.000', left: 0, top: 40, right: 400, bottom: 64, confidence: 0.9, angle: 0 },
  ];
  const { scan, calls } = createEngine({ inspect: [withoutTotal], crop: [band] });
  const { draft, stats } = await scan();
  expect(draft.amount).toBe(30_000);
  expect(calls.filter((call) => call === 'crop')).toHaveLength(1);
  expect(stats.summaryReads).toBe(1);
});

it('keeps the first result if reading the photo again fails', async () => {
  // No crop readings are prepared, so the crop throws. A failed extra reading must not discard the
  // first result.
  const { draft } = await createEngine({ inspect: [withoutTotal] }).scan();
  expect(draft).toMatchObject({ amount: null, merchant: 'CỬA HÀNG MINH AN' });
});

it('reads the whole photo if the cropped photo shows no total', async () => {
  // The crop is tried first and fails, and only then is the whole photo read.
  const lost = createEngine({ inspect: [withoutTotal], inspectWhole: [receipt] });
  const { draft, stats } = await lost.scan();
  expect(draft).toMatchObject({ amount: 30_000, needsReview: false });
  expect(lost.calls).toEqual(['open', 'select 0', 'inspect', 'crop', 'inspectWhole', 'close']);
  expect(stats.fullReads).toBe(2);

  // A photo without any text goes straight to the whole photo, because there are no lines from
  // which to choose an area.
  const blank = createEngine({ inspect: [[]], direction: [[]], inspectWhole: [receipt] });
  expect((await blank.scan()).draft.amount).toBe(30_000);
  // The engine could read the whole photo here, but a plausible total makes that unnecessary.
  const needless = createEngine({ inspect: [receipt], inspectWhole: [receipt] });
  await needless.scan();
  expect(needless.calls).not.toContain('inspectWhole');
  const failing = createEngine({ inspect: [withoutTotal], inspectWhole: [] });
  expect((await failing.scan()).draft).toMatchObject({ amount: null, merchant: 'CỬA HÀNG MINH AN' });
});

it.each([
  ['no check if the totals are the same', '186.000', false],
  ['one digit differs', '185.000', true],
])(
  'asks the user to check the total if two readings of the photo differ: %s',
  async (_, seen, needsReview) => {
    // There are no items to add up to 186.000, so the total has to be confirmed by a second
    // reading of its line.
    const paper = ocrLinesFromText(`
        NHÀ THUỐC MINH AN
Ngày: 12/05/2024
Tổng cộng:                    186.000`);
    // This text recognizer reads the total a second time.
    const { scan, calls } = createEngine({
      inspect: [paper],
      inspectWhole: [],
      crop: [ocrLinesFromText(seen)],
    });
    // The second reading never replaces the amount. A difference such as 185.000 only sets
    // `needsReview`.
    expect((await scan()).draft).toMatchObject({ amount: 186_000, needsReview });
    expect(calls).toEqual(['open', 'select 0', 'inspect', 'crop', 'close']);
  },
);

it('asks the user to check the total if two readings of the photo differ', async () => {
  // The card line repeats the total, but a second printed copy is no confirmation: the new reading
  // of the line must show the same amount.
  const paper = ocrLinesFromText(`
        NHÀ THUỐC MINH AN
Ngày: 12/05/2024
Tổng cộng:                    186.000
Thẻ:                          186.000`);
  const { scan } = createEngine({ inspect: [paper], inspectWhole: [], crop: [ocrLinesFromText('185.000')] });
  expect((await scan()).draft.needsReview).toBe(true);
});

it('finds a total without a label', async () => {
  // The last line isn't a known total label, but 30.000 + 25.000 = 55.000. The scan first tries
  // the whole photo and falls back to the unlabeled total at the end, marked for review.
  const paper = ocrLinesFromText(`
        TIỆM TRÀ MINH AN
Ngày: 12/05/2024
Trà đào                        30.000
Bánh flan                      25.000
Quý khách trả                  55.000`);
  const { scan, calls } = createEngine({ inspect: [paper], inspectWhole: [paper] });
  expect((await scan()).draft).toMatchObject({ amount: 55_000, needsReview: true });
  expect(calls).toContain('inspectWhole');
});

/**
 * The total is 70.000 = 30.000 + 40.000, so a reading that misses the second item doesn't add up
 * and leads to a crop of the table.
 */
const itemTable = (rows: string) =>
  ocrLinesFromText(`
CỬA HÀNG MINH AN
Mặt hàng       SL   Đơn giá   Thành tiền
${rows}
Tổng cộng:                    70.000`);
const oneRow = 'Bánh mì        2    15.000    30.000';

// The crop replaces the first draft only if it has more items. With one item in each, the first
// draft stays.
it.each([
  ['the second reading', `${oneRow}\nNước cam       1    40.000    40.000`, 2],
  ['the first reading', oneRow, 1],
])('reads a photo twice and keeps the result with more items: %s', async (_, rows, expected) => {
  // The cropped photo shows only the table.
  const closer = itemTable(rows).slice(1, -1);
  // In the first reading, 'Nước cam' has no quantity or price, so it doesn't count as an item.
  const { scan, calls } = createEngine({ inspect: [itemTable(`${oneRow}\nNước cam`)], crop: [closer] });
  const { draft } = await scan();
  expect(calls).toContain('crop');
  expect(draft.amount).toBe(70_000);
  expect(draft.lineItems).toHaveLength(expected);
});

it('returns an incomplete result if reading takes too long', async () => {
  const slow = createEngine({ inspect: [withAngle(90)] });
  const inspect = slow.engine.inspect;
  // Adds 20 seconds before the usual one, so the limit is passed during the first reading. The
  // text is sideways, but no time is left to rotate it.
  slow.engine.inspect = (...details) => {
    slow.clock.now += 20_000;
    return inspect(...details);
  };
  expect(await slow.scan()).toMatchObject({
    budgetExceeded: true,
    draft: {
      amount: 30_000,
      reviewReason: 'Đã hết thời gian đọc chi tiết. Hãy kiểm tra kết quả hoặc chụp lại ảnh rõ hơn.',
    },
  });
  expect(slow.calls).toEqual(['open', 'select 0', 'inspect', 'close']);

  // Here the time runs out before anything was read. Without a draft to return, the scan throws.
  // The replaced `open` doesn't record itself, so 'close' is the only call.
  const tooSlow = createEngine({});
  tooSlow.engine.open = async () => {
    tooSlow.clock.now += 20_000;
    return { id: 'photo' };
  };
  await expect(tooSlow.scan()).rejects.toThrow('OCR_TIMEOUT');
  expect(tooSlow.calls).toEqual(['close']);
});

it('closes the photo after an error', async () => {
  const cancelled = createEngine({ inspect: [receipt] });
  const abort = new AbortController();
  // The scan runs up to its first `await` at once, so the photo is already being opened when the
  // abort comes. It must still be closed.
  const running = cancelled.scan(abort.signal);
  abort.abort();
  await expect(running).rejects.toThrow('OCR_CANCELLED');
  expect(cancelled.calls.at(-1)).toBe('close');

  // The first reading has no fallback, so its error reaches the caller, unlike the errors of later
  // readings.
  const broken = createEngine({});
  await expect(broken.scan()).rejects.toThrow('inspect failed');
  expect(broken.calls.at(-1)).toBe('close');
});
