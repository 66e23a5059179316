/*
 * Tests the receipt capture screen from taking or choosing a photo to opening the transaction
 * form, with fakes for the camera, picker, text reader and AI reader. Before each test a new photo
 * file is written and registered with the fakes under one URI, so a press on the shutter leads to
 * known receipt text. The tests then check what the user sees, what is passed to the router, and
 * what the draft store and the capture journal hold for the owner. Several tests hold back a
 * promise to control what happens after the user leaves.
 */
import { act, fireEvent, screen, waitForElementToBeRemoved } from '@testing-library/react-native';
import { guestOwnerId } from '@/src/ledger/guestFinance';
import { randomUuid } from '@/src/platform/encryption';
import { cacheFolder, getFileInfo, writeBytes } from '@/src/platform/files';
import { textReader } from '@/src/platform/textReader';
import { ocrLinesFromText } from '@/testing/ocrLinesFromText';
import { fakeCamera } from '@/testing/platform/camera';
import { failFiles } from '@/testing/platform/files';
import { fakeImages } from '@/testing/platform/images';
import { fakePicker } from '@/testing/platform/picker';
import { answerNext, askedQuestions } from '@/testing/platform/questions';
import { photoTexts } from '@/testing/platform/textReader';
import { renderScreen } from '@/testing/renderScreen';
import { wipePhone } from '@/testing/testPhone';
import { createSession, lanId, minhId, WithAuth } from '@/testing/WithAuth';
import { waitUntil } from '@/testing/waitUntil';
import { captureJournal } from '../../drafts/captureJournal';
import { getPendingReceiptDraft } from '../../drafts/pendingDrafts';
import { pickerRecovery } from '../../drafts/pickerRecovery';
import { saveAiConsent } from '../aiConsent';
import { CaptureReceiptScreen } from './CaptureReceiptScreen';

/**
 * The name must start with "mock", because Jest moves jest.mock calls above the other code and
 * lets their factories use only outside variables with that prefix.
 */
const mockRouter = { navigate: jest.fn(), replace: jest.fn(), back: jest.fn() };
jest.mock('expo-router', () => ({
  // Runs the focus effect as a plain effect, since no navigator is there to give focus. It runs
  // again whenever the callback changes identity.
  useFocusEffect: (effect: () => void) => jest.requireActual('react').useEffect(effect, [effect]),
  useIsFocused: () => true,
  // This date differs from the 6 May 2024 on the receipt, so an expected 2024-05-06 can't have
  // come from the route.
  useLocalSearchParams: () => ({ date: '2024-05-01' }),
  usePathname: () => '/capture',
  useRouter: () => mockRouter,
}));
// Turns off log messages.
console.info = () => {};

const mockAi = jest.fn();
jest.mock('../readReceiptWithAi', () => ({
  ...jest.requireActual('../readReceiptWithAi'),
  // Looks up mockAi at call time and drops the arguments, so a test controls the answer but can't
  // check what was sent.
  readReceiptWithAi: () => mockAi(),
}));

/**
 * The amounts agree: 2 × 30.000 = 60.000, where the dot separates thousands. The date is written
 * day first.
 */
const receipt = `
TẠP HÓA CÔ BA
HÓA ĐƠN BÁN HÀNG
Ngày: 06/05/2024
Tên hàng          SL   Đơn giá   Thành tiền
Trà khô            2    30.000       60.000
Tổng cộng                            60.000`;
let photo: string;
/**
 * Uses the photo of the running test, so call it only after beforeEach has set the path. A second
 * call replaces the text.
 */
const setPhotoText = (drawing: string) =>
  photoTexts.set(photo, { width: 1000, height: 2000, lines: ocrLinesFromText(drawing) as never });
/**
 * Waits for an enabled button, because the shutter stays disabled until the camera is ready and
 * the screen accepts photos.
 */
const findShutterButton = () => screen.findByRole('button', { name: 'Chụp hóa đơn', disabled: false });
const findText = (text: string | RegExp) => screen.findByText(text, {}, { timeout: 4000 });

async function photographReceipt(auth: object = { localMode: true }) {
  const page = await renderScreen(
    <WithAuth {...auth}>
      <CaptureReceiptScreen />
    </WithAuth>,
  );
  await fireEvent.press(await findShutterButton());
  return page;
}

/** Opens the transaction form and returns the arguments of the navigation. */
async function continueToForm() {
  // Must be set before the press, so that the navigation can't be missed. If the screen never
  // navigates, the promise stays pending and the test times out.
  const navigated = new Promise((resolve) => mockRouter.navigate.mockImplementation(resolve));
  await act(async () => {
    void fireEvent.press(screen.getByText('Kiểm tra và tạo giao dịch'));
    await navigated;
  });
  return mockRouter.navigate.mock.lastCall![0];
}

beforeAll(wipePhone);
beforeEach(async () => {
  // Puts back methods replaced by spyOn. The reset on the next line also clears the calls and
  // answers of plain mocks such as mockRouter and mockAi.
  jest.restoreAllMocks();
  jest.resetAllMocks();
  photo = `${cacheFolder}${randomUuid()}.jpg`;
  await writeBytes(photo, new Uint8Array([0xff, 0xd8, 1]));
  fakeImages.set(photo, { width: 900, height: 1600 });
  fakeCamera.photo = { uri: photo };
  setPhotoText(receipt);
});
// Also runs after a failed test, so simulated file errors don't leak into the next one.
afterEach(() => failFiles(null));

test('saves the receipt values that the user has checked', async () => {
  // Without the date line, 6 May can only come from the AI answer.
  setPhotoText(receipt.replace('Ngày: 06/05/2024', ''));
  await saveAiConsent(lanId, true);
  // 4.32 × 13888.89 = 60000.0048, so the line is consistent, but the draft must hold the rounded
  // total of 60,000.
  const item = { name: 'Bột giặt', quantity: 4.32, unitPrice: 13888.89, lineTotal: 60000.0048 };
  const read = { isPurchaseDocument: true, merchant: 'Cô Ba', total: 60_000, date: '2024-05-06' };
  mockAi.mockResolvedValue({
    kind: 'ok',
    result: { ...read, currency: 'VND', items: [item], unreadable: false },
  });
  await photographReceipt({ session: createSession(lanId) });
  await fireEvent.changeText(await screen.findByLabelText('Tên cửa hàng hoặc nội dung hóa đơn'), ' Bà Ba ');

  const { pathname, params } = await continueToForm();
  const id = params.captureDraftId;
  // Both ids must be the same draft. The title is trimmed, and the amount is a string of digits
  // without separators.
  expect([pathname, params]).toEqual([
    '/transactions/new',
    { title: 'Bà Ba', amount: '60000', receiptDraftId: id, captureDraftId: id },
  ]);
  // The date is stored as noon local time. At UTC+7 that is 05:00 UTC, still on 6 May.
  expect(await getPendingReceiptDraft(id, lanId)).toMatchObject({
    merchant: 'Bà Ba',
    amount: 60_000,
    purchasedAt: new Date('2024-05-06T12:00:00').toISOString(),
    provider: 'gemini',
    lineItems: [{ name: 'Bột giặt', quantity: 4.32, total: 60_000 }],
  });
  // The journal keeps the title as typed, with its spaces, and still has the entry after the form
  // opens.
  expect(await captureJournal.load(lanId)).toMatchObject({ id, title: ' Bà Ba ' });
});

test('offers to continue with an unsaved receipt', async () => {
  const page = await photographReceipt();
  await findText('Kiểm tra và tạo giao dịch');
  const { params } = await continueToForm();
  await page.unmount();

  await renderScreen(
    <WithAuth localMode>
      <CaptureReceiptScreen />
    </WithAuth>,
  );
  await screen.findByText(/^TẠP HÓA CÔ BA · 60.000/);
  await fireEvent.press(screen.getByRole('button', { name: 'Tiếp tục lưu' }));
  expect(mockRouter.navigate.mock.lastCall![0]).toMatchObject({ pathname: '/transactions/new', params });
  // The answer is queued before the press, because the press is what asks the question.
  answerNext('drop');
  await fireEvent.press(screen.getByRole('button', { name: 'Bỏ' }));
  await waitForElementToBeRemoved(() => screen.getByText('Hoá đơn chưa lưu'));
  expect(await getPendingReceiptDraft(params.receiptDraftId, guestOwnerId)).toBeNull();
});

test('creates a transaction without a receipt photo', async () => {
  await photographReceipt({ session: createSession(lanId) });
  // Ticking the box leaves the photo out: the form gets the date directly, and no pending draft
  // exists under the capture id.
  await fireEvent.press(await screen.findByRole('checkbox', {}, { timeout: 4000 }));
  const { params } = await continueToForm();
  expect(params).toMatchObject({ fromCapture: '1', occurredAt: expect.stringMatching(/^2024-05-06/) });
  expect(await getPendingReceiptDraft(params.captureDraftId, lanId)).toBeNull();
});

test.each([
  ['broken', /^Chưa lưu được ảnh. Hãy thử lại/],
  ['ENOSPC', /^Máy đã hết dung lượng/],
])("shows an error if the photo can't be stored: %s", async (errorText, message) => {
  // Fails only writes to paths ending in ".enc". The .jpg from the camera stays readable, so the
  // error comes from storing the photo.
  failFiles((call, uri) => (call === 'write' && uri.endsWith('.enc') ? new Error(errorText) : null));
  await photographReceipt();
  await findText(message);
  expect(screen.queryByText('Kiểm tra và tạo giao dịch')).toBeNull();

  // Once writing works again, the same screen must recover through a retake, without being opened
  // anew.
  failFiles(null);
  await fireEvent.press(screen.getByText('Chụp lại'));
  await fireEvent.press(await findShutterButton());
  await findText('Kiểm tra và tạo giao dịch');
});

test('shows an error if the photo is damaged', async () => {
  fakePicker.photo = { uri: photo, width: 0, height: 0 };
  await renderScreen(
    <WithAuth localMode>
      <CaptureReceiptScreen />
    </WithAuth>,
  );
  await findShutterButton();
  const done = jest.spyOn(pickerRecovery, 'complete');
  await act(async () => {
    void fireEvent.press(screen.getByRole('button', { name: 'Chọn ảnh từ thư viện' }));
    // Waits for the call first and then for the promise it returned, so the question is checked
    // only after the picker flow has finished.
    await waitUntil(() => done.mock.results.length > 0);
    await done.mock.results[0]!.value;
  });
  expect(askedQuestions.at(-1)?.message).toBe('Không đọc được ảnh đã chọn.');
});

test("doesn't read a photo after the user leaves the camera", async () => {
  // The camera returns a pending promise, and the test resolves it through take after the screen
  // is gone.
  let take = (_photo: object) => {};
  Object.assign(fakeCamera, { photo: new Promise((resolve) => (take = resolve)) });
  const open = jest.spyOn(textReader, 'open');
  const page = await renderScreen(
    <WithAuth session={createSession(lanId)}>
      <CaptureReceiptScreen />
    </WithAuth>,
  );
  const button = await findShutterButton();
  await act(async () => void fireEvent.press(button));
  await page.unmount();
  take({ uri: photo });
  // The late photo must be deleted. Waiting for that also proves the photo was handled before the
  // check that the reader wasn't opened.
  await waitUntil(async () => (await getFileInfo(photo)) === null);
  expect(open).not.toHaveBeenCalled();
});

test("doesn't save a receipt if the user leaves the screen early", async () => {
  // Keeps the reader pending, so the user can cancel while the reading view is shown. Calling
  // finish later lets the abandoned reading go on.
  let finish = () => {};
  jest.spyOn(textReader, 'open').mockReturnValueOnce(
    new Promise((resolve) => {
      finish = () => resolve({ id: photo });
    }),
  );
  // No other test here uses this owner, so an empty journal can't be the result of another test's
  // cleanup.
  const page = await photographReceipt({ session: createSession(minhId) });
  await findText('TanDry đang đọc hoá đơn');
  await fireEvent.press(screen.getByText('Huỷ và nhập tay'));
  expect(mockRouter.replace).toHaveBeenCalledWith('/transactions/new');
  await page.unmount();
  await act(async () => finish());
  expect(await captureJournal.load(minhId)).toBeNull();
});

test('creates no transaction from a receipt in a foreign currency', async () => {
  setPhotoText(`${receipt}\nUSD 12`);
  await photographReceipt();
  await findText('Số tiền đọc được (chưa xác nhận tiền tệ)');
  expect(screen.getByRole('button', { name: 'Kiểm tra và tạo giao dịch' })).toBeDisabled();
  // The amount must appear twice with the foreign currency wording, because the currency isn't
  // confirmed.
  expect(screen.getAllByText(/60.000 ngoại tệ/)).toHaveLength(2);
});
