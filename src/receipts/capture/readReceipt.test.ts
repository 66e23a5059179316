import { receiptPaper } from '@/testing/ocrLinesFromText';
import { answerNext, askedQuestions } from '@/testing/platform/questions';
import { storedSecrets } from '@/testing/platform/secrets';
import { printedPhotos } from '@/testing/platform/textReader';
import { createSession, lanId } from '@/testing/WithAuth';
import { type ReadingProgress, readReceipt } from './readReceipt';

// How long a reading took is logged when the tests may be over.
console.info = () => {};

const mockAi = jest.fn();
jest.mock('./readReceiptWithAi', () => ({
  ...jest.requireActual('./readReceiptWithAi'),
  readReceiptWithAi: (request: object) => mockAi(request),
}));

const photo = 'file:///photo.jpg';
const show = (drawing: string) =>
  printedPhotos.set(photo, { width: 1000, height: 2000, lines: receiptPaper(drawing) as never });
const today = new Date().toLocaleDateString('en-GB');
const receipt = `
QUÁN TRÀ HOA NHÀI
HÓA ĐƠN BÁN HÀNG
Ngày: ${today}
Tên món           SL   Đơn giá   Thành tiền
Trà đào            2    30.000       60.000
Tổng cộng                            60.000`;
const undated = receipt.replace(`Ngày: ${today}`, '');
const aiReading = {
  isPurchaseDocument: true,
  merchant: 'Trà Hoa Nhài',
  total: 60_000,
  date: '2024-05-06',
  currency: 'VND',
  items: [],
  unreadable: false,
};

async function read(
  session: ReturnType<typeof createSession> | null = createSession(lanId),
  stop = new AbortController(),
) {
  let seen: ReadingProgress = {};
  const tell = (progress: ReadingProgress) => {
    seen = { ...seen, ...progress };
  };
  await readReceipt(photo, { signal: stop.signal, session, chosenDay: null, tell });
  return seen;
}

beforeEach(() => {
  jest.clearAllMocks();
  askedQuestions.length = 0;
  storedSecrets.clear();
  mockAi.mockResolvedValue({ kind: 'ok', result: aiReading });
});

test('a good reading stays on the device', async () => {
  show(receipt);
  const { review, message } = await read();
  expect([review?.title, review?.amount, message]).toEqual(['QUÁN TRÀ HOA NHÀI', '60000', null]);
  expect([askedQuestions.length, mockAi.mock.calls.length]).toEqual([0, 0]);
});

test('a doubtful one goes to the AI with a consent that is asked for once', async () => {
  show(undated);
  answerNext('yes');
  const seen = await read();
  expect(seen).toMatchObject({ withAi: true, review: { title: 'Trà Hoa Nhài', provider: 'gemini' } });
  // What the AI left out stays as the device read it.
  expect(seen.review?.items).toHaveLength(1);
  await read();
  expect([askedQuestions.length, mockAi.mock.calls.length]).toEqual([1, 2]);
  expect(mockAi.mock.lastCall?.[0]).toMatchObject({ accessToken: `token of ${lanId}` });
});

test('whoever says no is not asked again, and nothing is sent', async () => {
  printedPhotos.set(photo, new Error('OCR_TIMEOUT'));
  answerNext('no');
  expect((await read()).message).toBe('Máy chưa đọc được ảnh. Hãy kiểm tra hóa đơn hoặc chụp lại.');
  await read();
  expect([askedQuestions.length, mockAi.mock.calls.length]).toEqual([1, 0]);
});

test('without an account a failed reading is told as such', async () => {
  printedPhotos.set(photo, new Error('OCR_FAILED'));
  expect(await read(null)).toEqual({ message: 'Chưa đọc được ảnh. Hãy thử lại.' });
});

test('one photo is read at a time, and after a stop nothing is told any more', async () => {
  show(undated);
  const stop = new AbortController();
  const first = read(createSession(lanId), stop);
  expect(await read()).toEqual({ message: 'Lượt quét trước đang kết thúc.' });
  stop.abort();
  expect([await first, askedQuestions.length]).toEqual([{}, 0]);
});

test('whoever cancels a reading may take the next photo at once', async () => {
  show(receipt);
  const stops = [new AbortController(), new AbortController()];
  const cancelled = stops.map((stop) => {
    const reading = read(null, stop);
    stop.abort();
    return reading;
  });
  expect((await read(null)).review?.amount).toBe('60000');
  expect(await Promise.all(cancelled)).toEqual([{}, {}]);
});

test('a photo of something else is no receipt, on the device and for the AI', async () => {
  show('Chúc mừng sinh nhật');
  const { review, message } = await read(null);
  expect(review).toMatchObject({ title: '', amount: '', provider: 'manual', rawText: 'Chúc mừng sinh nhật' });
  expect(message).toBe('Không đọc được hóa đơn. Chụp lại hoặc chọn ảnh khác.');

  answerNext('yes');
  mockAi.mockResolvedValue({ kind: 'ok', result: { ...aiReading, isPurchaseDocument: false } });
  expect((await read()).message).toMatch(/^AI không nhận ra/);
  mockAi.mockResolvedValue({ kind: 'error', code: 'OCR_PROVIDER_UNAVAILABLE' });
  expect((await read()).message).toMatch(/^Chưa đọc nâng cao được lúc này/);
});
