/*
 * Tests the loading, error and retry states of a receipt photo through `ReceiptGalleryPhoto`, with
 * the cloud loader replaced.
 */
import { fireEvent, screen } from '@testing-library/react-native';
import { renderScreen } from '@/testing/renderScreen';
import { ReceiptGalleryPhoto } from './ReceiptGalleryPhoto';

const mockLoad = jest.fn();
// Passes on only the path and the options, so calls can be compared without the owner and the
// abort signal.
jest.mock('./receiptPhotoCache', () => ({
  loadCloudReceiptImage: (_owner: string, path: string, _signal: AbortSignal, options: object) =>
    mockLoad(path, options),
}));

const path = 'lan/receipts/pho.jpg';
const picture = () => screen.findByLabelText('Ảnh hóa đơn Phở');
const failure = 'Chưa mở được ảnh. Kết nối mạng rồi thử lại.';

beforeEach(() => mockLoad.mockReset());

test('downloads a photo again when the user taps the retry button', async () => {
  mockLoad.mockResolvedValue('file:///pho.jpg');
  await renderScreen(<ReceiptGalleryPhoto owner="lan" entry={{ path, title: 'Phở' }} />);
  // The loader succeeded, but the image itself reports an error. The photo must then give way to
  // the message.
  await fireEvent(await picture(), 'error');
  screen.getByText(failure);
  expect(screen.queryByLabelText('Ảnh hóa đơn Phở')).toBeNull();

  await fireEvent.press(screen.getByRole('button', { name: 'Thử lại' }));
  // The retry asks for a fresh download, because the file from the first one couldn't be shown.
  expect(mockLoad.mock.calls).toEqual([
    [path, { forceRefresh: false }],
    [path, { forceRefresh: true }],
  ]);
  // The loading label stays until the image reports that it has loaded, not just until its address
  // is known.
  screen.getByLabelText('Đang mở ảnh hóa đơn');
  await fireEvent(await picture(), 'load');
  expect(screen.queryByLabelText('Đang mở ảnh hóa đơn')).toBeNull();
});

test('shows a photo from the device immediately', async () => {
  await renderScreen(
    <ReceiptGalleryPhoto entry={{ uri: 'data:image/png;base64,AA', path: null, title: 'Phở' }} />,
  );
  await picture();
  await screen.unmount();
  // A signed-in user without a path or an address has nothing to load, so the error appears and
  // the loader isn't called.
  await renderScreen(<ReceiptGalleryPhoto owner="lan" entry={{ path: null, title: 'Phở' }} />);
  screen.getByText(failure);
  expect(mockLoad).not.toHaveBeenCalled();
});
