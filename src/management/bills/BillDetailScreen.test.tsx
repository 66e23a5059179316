import { fireEvent, screen, waitFor } from '@testing-library/react-native';
import type { Bill } from '@/src/ledger/records';
import { OfflineQueuedError } from '@/src/sync/queue/offlineQueuedError';
import { answerNext, askedQuestions } from '@/testing/platform/questions';
import { aBill } from '@/testing/records';
import { renderScreen } from '@/testing/renderScreen';
import { WithAuth } from '@/testing/WithAuth';
import { BillDetailScreen } from './BillDetailScreen';

const mockRouter = { dismissTo: jest.fn() };
jest.mock('expo-router', () => ({
  useRouter: () => mockRouter,
  usePathname: () => '/bills/power',
  useLocalSearchParams: () => ({ id: 'power' }),
  useFocusEffect: (effect: () => void) =>
    jest.requireActual<typeof import('react')>('react').useEffect(effect),
}));
let mockBills: Bill[];
let mockLoading: boolean;
const mockWrites = { update: jest.fn(), archive: jest.fn() };
jest.mock('@/src/sync/BillsProvider', () => ({
  useBills: () => ({ bills: mockBills, loading: mockLoading, ...mockWrites }),
}));

const bill = aBill({ id: 'power', title: 'Tiền điện', amount: 450_000, version: 3 });
const createScreen = () => (
  <WithAuth localMode>
    <BillDetailScreen />
  </WithAuth>
);
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name: new RegExp(name) }));
const type = (label: string, text: string) => fireEvent.changeText(screen.getByLabelText(label), text);

beforeEach(() => {
  jest.resetAllMocks();
  mockBills = [bill];
  mockLoading = false;
});

test("doesn't overwrite changes to a bill from another phone", async () => {
  let finishSaving = () => {};
  mockWrites.update.mockReturnValue(new Promise<void>((resolve) => (finishSaving = resolve)));
  const { rerender } = await renderScreen(createScreen());
  await fireEvent.press(screen.getByRole('radio', { name: 'Đã thanh toán' }));
  mockBills = [{ ...bill, title: 'Tiền điện tháng 3', version: 4 }];
  await rerender(createScreen());
  await press('Lưu thay đổi');
  await press('Lưu thay đổi');
  finishSaving();
  await waitFor(() => expect(mockRouter.dismissTo).toHaveBeenCalledWith('/bills'));
  const { title, amount, status, expectedVersion } = mockWrites.update.mock.calls[0][1];
  expect([title, amount, status, expectedVersion]).toEqual(['Tiền điện tháng 3', 450_000, 'paid', 4]);
  expect(mockWrites.update).toHaveBeenCalledTimes(1);
});

test('saving a bill never closes another screen', async () => {
  let finishSaving = () => {};
  mockWrites.update.mockReturnValue(new Promise<void>((resolve) => (finishSaving = resolve)));
  await renderScreen(createScreen());
  await press('Lưu thay đổi');
  await screen.unmount();
  finishSaving();
  await new Promise(setImmediate);
  expect(mockRouter.dismissTo).not.toHaveBeenCalled();
});

test("keeps the user's input if another phone archives the bill", async () => {
  const { rerender } = await renderScreen(createScreen());
  await type('Số tiền hóa đơn', '');
  await press('Lưu thay đổi');
  await screen.findByText(/^Nhập số tiền nguyên/);
  expect(mockWrites.update).not.toHaveBeenCalled();

  mockBills = [];
  await rerender(createScreen());
  await type('Số tiền hóa đơn', '500000');
  mockWrites.update.mockRejectedValue(new Error('HTTP 404'));
  await press('Lưu thay đổi');
  await screen.findByText('Không lưu được hóa đơn. Dữ liệu có thể đã thay đổi.');
  expect(screen.getByLabelText('Số tiền hóa đơn').props.value).toBe('500.000');
  expect(mockRouter.dismissTo).not.toHaveBeenCalled();
});

test("opens the list of bills if the bill doesn't exist", async () => {
  mockBills = [{ ...bill, deletedAt: bill.createdAt }];
  mockLoading = true;
  const { rerender } = await renderScreen(createScreen());
  expect(mockRouter.dismissTo).not.toHaveBeenCalled();
  mockLoading = false;
  await rerender(createScreen());
  expect(mockRouter.dismissTo).toHaveBeenCalledWith('/bills');
});

test('archives a bill while offline', async () => {
  mockWrites.archive.mockRejectedValue(new OfflineQueuedError('bill.archive'));
  await renderScreen(createScreen());
  answerNext('keep', 'archive');
  await press('Lưu trữ hóa đơn');
  await waitFor(() => expect(askedQuestions).toHaveLength(1));
  expect(mockWrites.archive).not.toHaveBeenCalled();
  await press('Lưu trữ hóa đơn');
  await waitFor(() => expect(mockRouter.dismissTo).toHaveBeenCalledWith('/bills'));
  expect(mockWrites.archive).toHaveBeenCalledWith('power', 3);
});
