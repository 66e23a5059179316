import { textReader } from '@/src/platform/textReader';
import { ocrLinesFromText } from '@/testing/ocrLinesFromText';
import { photoTexts } from '@/testing/platform/textReader';
import { prepareCapture, prepareReceiptOcr, recognizeReceipt } from './recognizeReceipt';

const uri = 'file:///receipt.jpg';
const lines = ocrLinesFromText(`
CỬA HÀNG MINH AN
Ngày: 12/05/2024
Tổng cộng:      60.000`) as never;

const logged = jest.fn<void, string[]>();
const log = () =>
  logged.mock.calls.map(([line]) => {
    const [tag, ...details] = line!.split(' ');
    return [tag, JSON.parse(details.join(' '))];
  });

beforeEach(() => {
  jest.useFakeTimers();
  jest.restoreAllMocks();
  logged.mockReset();
  jest.spyOn(console, 'info').mockImplementation(logged);
  photoTexts.set(uri, { width: 1000, height: 2000, lines });
});
afterEach(() => jest.useRealTimers());

it('reads only one photo at a time', async () => {
  const first = recognizeReceipt(uri);
  await expect(recognizeReceipt(uri)).rejects.toThrow('OCR_BUSY');
  expect((await first).draft.amount).toBe(60_000);
  expect(log()).toEqual([]);

  jest.advanceTimersByTime(1500);
  const [[tag, details]] = log() as [[string, object]];
  expect(tag).toBe('TANDRY_OCR_PERF');
  expect(details).toMatchObject({ fullReads: 1, hasAmount: true, itemsCount: 0, parsedEligible: true });
});

it('closes the previous photo before it reads the next one', async () => {
  let closed = () => {};
  jest.spyOn(textReader, 'close').mockImplementationOnce(
    () =>
      new Promise((_, reject) => {
        closed = () => reject(new Error('closing failed'));
      }),
  );
  await recognizeReceipt(uri);
  const open = jest.spyOn(textReader, 'open');
  const next = recognizeReceipt(uri);
  await Promise.resolve();
  expect(open).not.toHaveBeenCalled();
  closed();
  await next;
  expect(open).toHaveBeenCalled();
});

it.each([
  ['the OCR_TIMEOUT came before OCR_FAILED', 'OCR_TIMEOUT'],
  ['no idea', 'OCR_FAILED'],
])('logs an error code if reading a photo fails: %s', async (message, code) => {
  const failure = new Error(message);
  photoTexts.set(uri, failure);
  await expect(recognizeReceipt(uri)).rejects.toBe(failure);
  expect(log()).toEqual([['TANDRY_OCR_STATUS', { code }]]);
});

it('loads the text recognizer only once', async () => {
  const prepare = jest.spyOn(textReader, 'prepare').mockRejectedValueOnce(new Error('no model'));
  prepareReceiptOcr();
  prepareReceiptOcr();
  await jest.advanceTimersByTimeAsync(0);
  expect(prepare).toHaveBeenCalledTimes(1);
  expect(log()).toEqual([['TANDRY_OCR_STATUS', { code: 'OCR_PREPARE_FAILED', detail: 'no model' }]]);
  prepareReceiptOcr();
  await jest.advanceTimersByTimeAsync(0);
  prepareReceiptOcr();
  expect(prepare).toHaveBeenCalledTimes(2);
});

it("throws an error if the photo can't be read", async () => {
  const works = async () => 'kept';
  const breaks = (message: string) => () => {
    throw new Error(message);
  };
  expect(await prepareCapture(works, works)).toBe('kept');
  await expect(prepareCapture(breaks('unread'), works)).rejects.toThrow('unread');
  await expect(prepareCapture(breaks('unread'), breaks('lost'))).rejects.toThrow('lost');
  expect(log().map(([, { phase }]) => phase)).toEqual(
    Array(3).fill(['recognize', 'persist-image', 'capture-total']).flat(),
  );
});
