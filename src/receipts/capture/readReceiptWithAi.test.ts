import { cacheFolder, listFolder } from '@/src/platform/files';
import { getSecret, setSecret } from '@/src/platform/secrets';
import { ApiError } from '@/src/session/apiClient';
import { tandryApi } from '@/src/session/tandryApi';
import { fakeImages } from '@/testing/platform/images';
import { wipePhone } from '@/testing/testPhone';
import { readAiConsent, saveAiConsent } from './aiConsent';
import { aiErrorMessage, aiImageSize, readReceiptWithAi } from './readReceiptWithAi';

jest.mock('@/src/session/tandryApi', () => ({ tandryApi: { readReceiptWithAi: jest.fn() } }));
const mockRead = jest.mocked(tandryApi!.readReceiptWithAi);

const imageUri = 'file:///receipt.jpg';
const read = (signal?: AbortSignal) => readReceiptWithAi({ accessToken: 'token', imageUri, signal });

beforeEach(() => {
  wipePhone();
  mockRead.mockReset();
  fakeImages.set(imageUri, { width: 4000, height: 3000 });
});

it.each([
  [4000, 3000, { width: 2366, height: 1775 }],
  [4000, 1000, { width: 3072, height: 768 }],
  [1000, 5000, { width: 614, height: 3072 }],
  [2048, 2048, null],
])('calculates the new size of a photo of %i × %i pixels', (width, height, size) => {
  expect(aiImageSize(width, height)).toEqual(size);
});

it('sends a smaller copy of the photo to the AI', async () => {
  const result = {
    isPurchaseDocument: true,
    merchant: null,
    total: null,
    date: null,
    currency: 'VND',
    items: [],
    unreadable: false,
  };
  mockRead.mockResolvedValue({ result });
  expect(await read()).toEqual({ kind: 'ok', result });
  const [token, body] = mockRead.mock.calls[0]!;
  expect(token).toBe('token');
  expect(body).toEqual({
    idempotencyKey: expect.stringMatching(/^[0-9a-f-]{36}$/),
    mimeType: 'image/jpeg',
    imageBase64: expect.any(String),
  });
  expect(atob((body as { imageBase64: string }).imageBase64)).toContain('"width":2366');
  expect(await listFolder(`${cacheFolder}images/`)).toEqual([]);
});

it.each([
  ['an error on the server', new ApiError('OCR_PROVIDER_UNAVAILABLE', 503), 'OCR_PROVIDER_UNAVAILABLE'],
  ['too little memory on the device', new Error('out of memory'), null],
])("returns an error if the AI can't read the photo: %s", async (_, failure, code) => {
  mockRead.mockRejectedValue(failure);
  expect(await read()).toEqual({ kind: 'error', code });
});

it("returns an error if the AI doesn't answer", async () => {
  mockRead.mockResolvedValue({});
  expect(await read()).toEqual({ kind: 'error', code: null });
  fakeImages.clear();
  expect(await read()).toEqual({ kind: 'error', code: null });
});

it('sends nothing if the request is canceled', async () => {
  await expect(read(AbortSignal.abort())).rejects.toMatchObject({ name: 'AbortError' });
  expect(mockRead).not.toHaveBeenCalled();
});

it('shows the right message for each error', () => {
  expect(aiErrorMessage('OCR_PROVIDER_UNAVAILABLE')).toMatch(/^Chưa đọc nâng cao được lúc này\. Hãy/);
  expect(aiErrorMessage(null)).toMatch(/^Không kết nối được/);
});

it('remembers whether the user allows the app to send photos to the AI', async () => {
  expect(await readAiConsent('lan')).toBeNull();
  await saveAiConsent('lan', true);
  await saveAiConsent('an@home', false);
  expect(await Promise.all([readAiConsent('lan'), readAiConsent('an@home')])).toEqual([true, false]);
  expect(await getSecret('tandry.ocr-ai-consent.an_home')).toBe('no');
  await setSecret('tandry.ocr-ai-consent.lan', 'maybe');
  expect(await readAiConsent('lan')).toBeNull();
});
