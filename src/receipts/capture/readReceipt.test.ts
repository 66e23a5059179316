import { ocrLinesFromText } from '@/testing/ocrLinesFromText';
import { answerNext, askedQuestions } from '@/testing/platform/questions';
import { storedSecrets } from '@/testing/platform/secrets';
import { photoTexts } from '@/testing/platform/textReader';
import { createSession, lanId } from '@/testing/WithAuth';
import { type ReadingProgress, readReceipt } from './readReceipt';

// Turns off log messages.
console.info = () => {};

const mockAi = jest.fn();
jest.mock('./readReceiptWithAi', () => ({
  ...jest.requireActual('./readReceiptWithAi'),
  readReceiptWithAi: (request: object) => mockAi(request),
}));

const photo = 'file:///photo.jpg';
const setPhotoText = (drawing: string) =>
  photoTexts.set(photo, { width: 1000, height: 2000, lines: ocrLinesFromText(drawing) as never });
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
  controller = new AbortController(),
) {
  let lastProgress: ReadingProgress = {};
  const onProgress = (progress: ReadingProgress) => {
    lastProgress = { ...lastProgress, ...progress };
  };
  await readReceipt(photo, { signal: controller.signal, session, chosenDay: null, onProgress });
  return lastProgress;
}

beforeEach(() => {
  jest.clearAllMocks();
  askedQuestions.length = 0;
  storedSecrets.clear();
  mockAi.mockResolvedValue({ kind: 'ok', result: aiReading });
});

test("doesn't use the AI if the device can read the receipt", async () => {
  setPhotoText(receipt);
  const { review, message } = await read();
  expect([review?.title, review?.amount, message]).toEqual(['QUÁN TRÀ HOA NHÀI', '60000', null]);
  expect([askedQuestions.length, mockAi.mock.calls.length]).toEqual([0, 0]);
});

test('asks only once for permission to send photos to the AI', async () => {
  setPhotoText(undated);
  answerNext('yes');
  const lastProgress = await read();
  expect(lastProgress).toMatchObject({
    isAiReading: true,
    review: { title: 'Trà Hoa Nhài', provider: 'gemini' },
  });
  // The AI returned no items, so the items from the device are kept.
  expect(lastProgress.review?.items).toHaveLength(1);
  await read();
  expect([askedQuestions.length, mockAi.mock.calls.length]).toEqual([1, 2]);
  expect(mockAi.mock.lastCall?.[0]).toMatchObject({ accessToken: `token of ${lanId}` });
});

test("doesn't send photos to the AI without permission", async () => {
  photoTexts.set(photo, new Error('OCR_TIMEOUT'));
  answerNext('no');
  expect((await read()).message).toBe('Máy chưa đọc được ảnh. Hãy kiểm tra hóa đơn hoặc chụp lại.');
  await read();
  expect([askedQuestions.length, mockAi.mock.calls.length]).toEqual([1, 0]);
});

test("shows an error if the photo can't be read", async () => {
  photoTexts.set(photo, new Error('OCR_FAILED'));
  expect(await read(null)).toEqual({ message: 'Chưa đọc được ảnh. Hãy thử lại.' });
});

test('reads only one photo at a time', async () => {
  setPhotoText(undated);
  const controller = new AbortController();
  const first = read(createSession(lanId), controller);
  expect(await read()).toEqual({ message: 'Lượt quét trước đang kết thúc.' });
  controller.abort();
  expect([await first, askedQuestions.length]).toEqual([{}, 0]);
});

test('reads the next photo after the user cancels the first one', async () => {
  setPhotoText(receipt);
  const controllers = [new AbortController(), new AbortController()];
  const cancelled = controllers.map((controller) => {
    const reading = read(null, controller);
    controller.abort();
    return reading;
  });
  expect((await read(null)).review?.amount).toBe('60000');
  expect(await Promise.all(cancelled)).toEqual([{}, {}]);
});

test('shows a message if the photo contains no receipt', async () => {
  setPhotoText('Chúc mừng sinh nhật');
  const { review, message } = await read(null);
  expect(review).toMatchObject({ title: '', amount: '', provider: 'manual', rawText: 'Chúc mừng sinh nhật' });
  expect(message).toBe('Không đọc được hóa đơn. Chụp lại hoặc chọn ảnh khác.');

  answerNext('yes');
  mockAi.mockResolvedValue({ kind: 'ok', result: { ...aiReading, isPurchaseDocument: false } });
  expect((await read()).message).toMatch(/^AI không nhận ra/);
  mockAi.mockResolvedValue({ kind: 'error', code: 'OCR_PROVIDER_UNAVAILABLE' });
  expect((await read()).message).toMatch(/^Chưa đọc nâng cao được lúc này/);
});
