import { fireEvent, screen } from '@testing-library/react-native';
import { ApiError } from '@/src/session/apiClient';
import { picks } from '@/testing/platform/picker';
import { answerNext } from '@/testing/platform/questions';
import { aKeepsake } from '@/testing/records';
import { renderScreen } from '@/testing/renderScreen';
import { createSession, WithAuth } from '@/testing/WithAuth';
import { KeepsakeEditor } from './KeepsakeEditor';
import type { Keepsake } from './keepsake';
import { KeepsakePendingError } from './keepsakeOutbox';

jest.mock('expo-router', () => ({ useRouter: () => ({}), usePathname: () => '/keepsakes' }));

const mockShrink = jest.fn();
jest.mock('@/src/receipts/drafts/receiptImage', () => ({
  optimizedReceiptImage: (uri: string) => mockShrink(uri),
}));

const ring = aKeepsake({ warrantyUntil: '2026-05-01', version: 1, photoUploadRequired: false });
const save = jest.fn();
const remove = jest.fn();
const onDone = jest.fn();
const onClose = jest.fn();
const open = (item: Keepsake | null = ring) => {
  const shelf = { owner: 'lan', load: jest.fn(), save, remove };
  return renderScreen(
    <WithAuth session={createSession('lan')}>
      <KeepsakeEditor shelf={shelf} item={item} onDone={onDone} onClose={onClose} refused={false} />
    </WithAuth>,
  );
};
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));

beforeEach(() => jest.resetAllMocks());

const waits = 'Đã lưu trên điện thoại. Kỷ vật và ảnh đang chờ xác nhận đồng bộ.';
const refused =
  'Đã giữ bản sửa trên điện thoại. Máy chủ chưa chấp nhận; hãy mở lại món đồ để kiểm tra và sửa.';

test.each([
  [409, refused],
  [0, waits],
  [503, waits],
])('after status %i from the server the item counts as saved', async (status, notice) => {
  save.mockRejectedValue(new KeepsakePendingError(new ApiError('Not now', status)));
  await open();
  await press('Lưu món đồ');
  expect(onDone.mock.calls).toEqual([[notice]]);
});

test('what could not be kept at all stays in the form', async () => {
  save.mockRejectedValue(new Error('The disk is full.'));
  await open();
  await press('Xóa: Hạn bảo hành');
  await press('Lưu món đồ');
  screen.getByText('Không lưu được món đồ. Hãy thử lại.');
  expect(save).toHaveBeenCalledWith({ ...ring, warrantyUntil: null, pickedPhotoUri: null });
  expect(onDone).not.toHaveBeenCalled();
});

test('while an item is being saved it can be neither deleted nor left', async () => {
  let finish = () => {};
  save.mockReturnValue(new Promise<void>((resolve) => (finish = resolve)));
  await open();
  const saving = press('Lưu món đồ');
  await screen.findByLabelText('Đang xử lý');
  for (const name of ['Xóa món đồ', 'Quay lại']) {
    expect(screen.getByRole('button', { name })).toBeDisabled();
  }
  finish();
  await saving;
  expect(onDone.mock.calls).toEqual([[null]]);
});

test('an item goes only after a question', async () => {
  await open();
  answerNext('keep', 'delete');
  await press('Xóa món đồ');
  expect(remove).not.toHaveBeenCalled();
  await press('Xóa món đồ');
  expect(remove).toHaveBeenCalledWith(ring);
  expect(onDone).toHaveBeenCalledTimes(1);
});

test('a picked photo is made small before it is kept, and what is none is refused at once', async () => {
  picks.photo = { uri: 'file:///picked.jpg', width: 4000, height: 3000 };
  await open(null);
  mockShrink.mockResolvedValueOnce(null).mockResolvedValue('file:///small.jpg');
  await press('Chọn ảnh món đồ');
  screen.getByText('Không chọn được ảnh. Hãy thử lại.');
  await press('Chọn ảnh món đồ');
  await fireEvent.changeText(screen.getByLabelText('Tên món đồ'), 'Nhẫn');
  await press('Lưu món đồ');
  expect(mockShrink).toHaveBeenCalledWith('file:///picked.jpg');
  expect(save).toHaveBeenCalledWith(expect.objectContaining({ pickedPhotoUri: 'file:///small.jpg' }));
});
