import { fireEvent, screen } from '@testing-library/react-native';
import { ApiError } from '@/src/session/apiClient';
import { fakePicker } from '@/testing/platform/picker';
import { answerNext } from '@/testing/platform/questions';
import { aKeepsake } from '@/testing/records';
import { renderScreen } from '@/testing/renderScreen';
import { createSession, WithAuth } from '@/testing/WithAuth';
import { KeepsakeEditor } from './KeepsakeEditor';
import type { Keepsake } from './keepsake';
import { KeepsakePendingError } from './keepsakeOutbox';

jest.mock('expo-router', () => ({ useRouter: () => ({}), usePathname: () => '/keepsakes' }));

const mockResizePhoto = jest.fn();
jest.mock('@/src/receipts/drafts/receiptImage', () => ({
  createSmallReceiptImage: (uri: string) => mockResizePhoto(uri),
}));

const ring = aKeepsake({ warrantyUntil: '2026-05-01', version: 1, photoUploadRequired: false });
const save = jest.fn();
const remove = jest.fn();
const onDone = jest.fn();
const onClose = jest.fn();
const renderEditor = (item: Keepsake | null = ring) => {
  const repository = { owner: 'lan', load: jest.fn(), save, remove };
  return renderScreen(
    <WithAuth session={createSession('lan')}>
      <KeepsakeEditor
        repository={repository}
        item={item}
        onDone={onDone}
        onClose={onClose}
        isRejected={false}
      />
    </WithAuth>,
  );
};
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));

beforeEach(() => jest.resetAllMocks());

const pendingMessage = 'Đã lưu trên điện thoại. Kỷ vật và ảnh đang chờ xác nhận đồng bộ.';
const rejectedMessage =
  'Đã giữ bản sửa trên điện thoại. Máy chủ chưa chấp nhận; hãy mở lại món đồ để kiểm tra và sửa.';

test.each([
  [409, rejectedMessage],
  [0, pendingMessage],
  [503, pendingMessage],
])('closes the form even if the upload fails: status %i', async (status, notice) => {
  save.mockRejectedValue(new KeepsakePendingError(new ApiError('Not now', status)));
  await renderEditor();
  await press('Lưu món đồ');
  expect(onDone.mock.calls).toEqual([[notice]]);
});

test("keeps the user's input if a keepsake can't be saved", async () => {
  save.mockRejectedValue(new Error('The disk is full.'));
  await renderEditor();
  await press('Xóa: Hạn bảo hành');
  await press('Lưu món đồ');
  screen.getByText('Không lưu được món đồ. Hãy thử lại.');
  expect(save).toHaveBeenCalledWith({ ...ring, warrantyUntil: null, pickedPhotoUri: null });
  expect(onDone).not.toHaveBeenCalled();
});

test("doesn't let the user close the form while it is being saved", async () => {
  let finishSaving = () => {};
  save.mockReturnValue(new Promise<void>((resolve) => (finishSaving = resolve)));
  await renderEditor();
  const saving = press('Lưu món đồ');
  await screen.findByLabelText('Đang xử lý');
  for (const name of ['Xóa món đồ', 'Quay lại']) {
    expect(screen.getByRole('button', { name })).toBeDisabled();
  }
  finishSaving();
  await saving;
  expect(onDone.mock.calls).toEqual([[null]]);
});

test('asks for confirmation before deleting a keepsake', async () => {
  await renderEditor();
  answerNext('keep', 'delete');
  await press('Xóa món đồ');
  expect(remove).not.toHaveBeenCalled();
  await press('Xóa món đồ');
  expect(remove).toHaveBeenCalledWith(ring);
  expect(onDone).toHaveBeenCalledTimes(1);
});

test('makes a large photo smaller before saving it', async () => {
  fakePicker.photo = { uri: 'file:///picked.jpg', width: 4000, height: 3000 };
  await renderEditor(null);
  mockResizePhoto.mockResolvedValueOnce(null).mockResolvedValue('file:///small.jpg');
  await press('Chọn ảnh món đồ');
  screen.getByText('Không chọn được ảnh. Hãy thử lại.');
  await press('Chọn ảnh món đồ');
  await fireEvent.changeText(screen.getByLabelText('Tên món đồ'), 'Nhẫn');
  await press('Lưu món đồ');
  expect(mockResizePhoto).toHaveBeenCalledWith('file:///picked.jpg');
  expect(save).toHaveBeenCalledWith(expect.objectContaining({ pickedPhotoUri: 'file:///small.jpg' }));
});
