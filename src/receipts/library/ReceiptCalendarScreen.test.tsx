/*
 * Tests the calendar screen together with its day sheet. The router, the synced data and the
 * gallery loader are replaced, so a test controls the month parameter through `open` and the
 * receipts through `mockLoad`. Presses are then checked by the route that the router received.
 */
import { fireEvent, screen } from '@testing-library/react-native';
import { aBill, aTransaction } from '@/testing/records';
import { renderScreen } from '@/testing/renderScreen';
import { createSession, lanId, WithAuth } from '@/testing/WithAuth';
import { ReceiptCalendarScreen } from './ReceiptCalendarScreen';
import type { ReceiptGalleryResult } from './receiptGallery';

const mockRouter = { push: jest.fn(), back: jest.fn() };
/**
 * The mocked hook reads this on each call, so `open` must set it before it renders.
 */
let mockParams: object;
jest.mock('expo-router', () => ({
  useRouter: () => mockRouter,
  useLocalSearchParams: () => mockParams,
  usePathname: () => '/receipt-calendar',
  // Runs the effect as a normal React effect, because no navigation container reports focus here.
  useFocusEffect: (effect: () => void) => jest.requireActual('react').useEffect(effect, [effect]),
}));
/**
 * Created once, so each render gets the same array and effects that depend on it don't run again.
 */
const mockTransactions = [aTransaction()];
jest.mock('@/src/sync/TransactionsProvider', () => ({
  useTransactions: () => ({ transactions: mockTransactions, loading: false }),
}));
jest.mock('@/src/sync/ProfileProvider', () => ({ useProfile: () => ({ profile: null }) }));
/**
 * The paid bill is due on 7 March. That day must still count as empty, while 20 March gets a
 * warning.
 */
const mockBills = [
  aBill({ id: 'power', title: 'Tiền điện', dueAt: '2025-03-20T05:00:00.000Z' }),
  aBill({ id: 'paid', title: 'Tiền nước', dueAt: '2025-03-07T05:00:00.000Z', status: 'paid' }),
];
jest.mock('@/src/sync/BillsProvider', () => ({ useBills: () => ({ bills: mockBills }) }));
const mockLoad = jest.fn();
jest.mock('./receiptGallery', () => ({
  loadCloudReceiptGallery: (...asked: unknown[]) => mockLoad(...asked),
}));

/**
 * Without a `transactionId`, a row stands for a receipt that has no transaction and opens its own
 * page.
 */
const rowOf = (id: string, day: string, transactionId: string | null = null) => ({
  id,
  day,
  transactionId,
  title: `Phở ${id}`,
  path: null,
});
const gallery: ReceiptGalleryResult = {
  rows: [rowOf('a', '2025-03-05', 'lunch'), rowOf('b', '2025-03-05'), rowOf('c', '2025-02-05')],
  stale: false,
};

const open = (month?: unknown) => {
  mockParams = { month };
  return renderScreen(
    <WithAuth session={createSession(lanId)}>
      <ReceiptCalendarScreen />
    </WithAuth>,
  );
};
const press = async (name: string | RegExp) => fireEvent.press(await screen.findByRole('button', { name }));

beforeEach(() => {
  // The reset also removes the implementation of `mockLoad`, so it is set again before each test.
  jest.resetAllMocks();
  // Passes the gallery to the update callback and also returns it, so both ways of receiving rows
  // see the same data.
  mockLoad.mockImplementation(async (_owner, _token, _month, _times, _signal, onUpdate) => {
    onUpdate(gallery);
    return gallery;
  });
});

// An invalid month, a repeated parameter and a missing one all open the current month.
test.each([
  ['2024-02', 'Tháng 2 năm 2024'],
  ['2025-13', 'Tháng 6 năm 2025'],
  [['2024-02', '2024-03'], 'Tháng 6 năm 2025'],
  [undefined, 'Tháng 6 năm 2025'],
])('opens the calendar for the month %j', async (month, name) => {
  // At this moment it is still May in UTC but already 1 June at UTC+7. Showing June proves that
  // the month isn't taken from the UTC date.
  jest.useFakeTimers({ now: new Date('2025-05-31T18:00:00.000Z'), doNotFake: ['setImmediate', 'nextTick'] });
  await open(month);
  screen.getByText(name);
  await screen.unmount();
  jest.useRealTimers();
});

test('shows the receipts of the selected day', async () => {
  await open('2025-03');
  // The day has no receipt and no unpaid bill, so the capture screen opens without a sheet.
  await press('Ngày 7 tháng 3, quét hóa đơn');
  expect(mockRouter.push).toHaveBeenLastCalledWith({ pathname: '/capture', params: { date: '2025-03-07' } });

  await press('Ngày 20 tháng 3, có hóa đơn cần thanh toán, quét hóa đơn');
  await press(/Tiền điện/);
  expect(mockRouter.push).toHaveBeenLastCalledWith({ pathname: '/bills/[id]', params: { id: 'power' } });

  // The receipt with a transaction opens the transaction, and the other one opens the receipt.
  for (const [receipt, pathname, id] of [
    [/Phở a/, '/transactions/[id]', 'lunch'],
    [/Phở b/, '/receipts/[id]', 'b'],
  ] as const) {
    // Opening a receipt closes the sheet, so the day has to be pressed again for the next one.
    await press('Ngày 5 tháng 3, có hóa đơn');
    await press(receipt);
    expect(mockRouter.push).toHaveBeenLastCalledWith({ pathname, params: { id } });
  }
});

test("disables the calendar if the receipts can't be loaded", async () => {
  // Only the first load fails. The retry uses the implementation from `beforeEach` and succeeds.
  mockLoad.mockRejectedValueOnce(new Error('unavailable'));
  await open('2025-01');
  await screen.findByText('Chưa tải được hóa đơn. Hãy thử lại trước khi chọn ngày.');
  expect(screen.getByRole('button', { name: /^Ngày 7 / })).toBeDisabled();
  await press('Tải lại hóa đơn');
  expect(await screen.findByRole('button', { name: /^Ngày 7 / })).toBeEnabled();
  // Going back from January 2025 must also change the year.
  await press('Tháng trước');
  screen.getByText('Tháng 12 năm 2024');
});
