import { fireEvent, screen, waitFor } from '@testing-library/react-native';
import type { Account, Transaction } from '@/src/ledger/records';
import type { PendingReceiptDraft } from '@/src/receipts/drafts/pendingDraft';
import type { AuthSession } from '@/src/session/useAuth';
import { OfflineQueuedError } from '@/src/sync/queue/offlineQueuedError';
import { aCategory, anAccount, aTransaction } from '@/testing/records';
import { renderScreen } from '@/testing/renderScreen';
import { aSession, lan, UsedBy } from '@/testing/signedIn';
import { NewTransactionScreen } from './NewTransactionScreen';

let mockParams: Record<string, string | string[]>;
const mockRouter = { canDismiss: () => true, dismissTo: jest.fn(), replace: jest.fn(), push: jest.fn() };
jest.mock('expo-router', () => ({
  useRouter: () => mockRouter,
  useLocalSearchParams: () => mockParams,
  usePathname: () => '/transactions/new',
}));
const mockCreate = jest.fn();
const mockCreateAccount = jest.fn();
let mockAccounts: Account[];
const mockTransactions: Transaction[] = [];
const mockCategories = [aCategory({ id: 'food' }), aCategory({ id: 'salary', kind: 'income' })];
jest.mock('@/src/sync/AccountsProvider', () => ({
  useAccounts: () => ({ accounts: mockAccounts, create: mockCreateAccount }),
}));
jest.mock('@/src/sync/TransactionsProvider', () => ({
  useTransactions: () => ({ transactions: mockTransactions, categories: mockCategories, create: mockCreate }),
}));
let mockDraft: Partial<PendingReceiptDraft> | null;
jest.mock('@/src/receipts/drafts/pendingDrafts', () => ({ getPendingReceiptDraft: async () => mockDraft }));

const open = (params: typeof mockParams = {}, session: AuthSession | null = null) => {
  mockParams = params;
  return renderScreen(
    <UsedBy session={session} localMode={!session}>
      <NewTransactionScreen />
    </UsedBy>,
  );
};
const save = () => fireEvent.press(screen.getByRole('button', { name: 'Lưu giao dịch' }));
const type = (label: string, text: string) => fireEvent.changeText(screen.getByLabelText(label), text);

beforeEach(() => {
  jest.resetAllMocks();
  mockAccounts = [anAccount({ id: 'cash' })];
  mockDraft = null;
});

test('however often it is tapped, an entry is saved once', async () => {
  let answer = (_made: unknown) => {};
  mockCreate.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  await open({ accountId: 'gone', occurredAt: '2024-05-12T05:00:00.000Z', title: ['a', 'b'] });
  await type('Số tiền giao dịch', '45000');
  await type('Nội dung giao dịch', ' Ăn trưa ');
  await save();
  await save();
  answer(aTransaction());
  await waitFor(() => expect(mockRouter.dismissTo).toHaveBeenCalledWith('/transactions'));
  await save();
  expect(mockCreate.mock.calls).toEqual([
    [
      {
        accountId: 'cash',
        amount: 45_000,
        categoryId: 'food',
        kind: 'expense',
        note: '',
        occurredAt: '2024-05-12T05:00:00.000Z',
        title: 'Ăn trưa',
      },
    ],
  ]);
});

test('a refused entry keeps what was typed and can be saved again; one that waits for a connection is saved', async () => {
  await open({ kind: 'income', amount: '7', title: 'Lương' }, aSession(lan));
  mockCreate.mockRejectedValueOnce(new Error('HTTP 500'));
  await save();
  await screen.findByText('Không lưu được giao dịch. Hãy kiểm tra kết nối và thử lại.');
  mockCreate.mockRejectedValueOnce(new OfflineQueuedError('transaction.create'));
  await save();
  await waitFor(() => expect(mockRouter.replace).toHaveBeenCalledWith('/transactions'));
  expect(mockCreate.mock.lastCall).toMatchObject([{ kind: 'income', categoryId: 'salary', amount: 7 }]);
});

test('without an account the first save makes the wallet; with one the person makes it', async () => {
  mockAccounts = [];
  mockCreateAccount.mockResolvedValue(anAccount({ id: 'new' }));
  await open({ amount: '7', title: 'Trà đá', fromCapture: '1' });
  await save();
  await waitFor(() => expect(mockRouter.dismissTo).toHaveBeenCalledWith('/'));
  expect(mockCreate).toHaveBeenCalledWith(expect.objectContaining({ accountId: 'new' }));

  await screen.unmount();
  await open({}, aSession(lan));
  await fireEvent.press(screen.getByRole('button', { name: 'Tạo ví trước' }));
  expect(mockRouter.push).toHaveBeenCalledWith('/accounts/new');
});

test('a receipt draft that is gone keeps everything from being saved', async () => {
  await open({ receiptDraftId: 'draft', title: 'Phở Thìn', amount: '90000' });
  await screen.findByText('Bản nháp hóa đơn không còn trên thiết bị.');
  await save();
  await screen.findByText(/^Không đọc được bản nháp ảnh/);
  expect(mockCreate).not.toHaveBeenCalled();
});

test('a draft whose saving has begun shows what was sent, and nothing of it can be changed', async () => {
  mockDraft = {
    imageUri: 'file:///photo.jpg',
    merchant: 'Phở',
    amount: 1,
    lineItems: [],
    purchasedAt: null,
    transactionId: null,
    transactionRequest: {
      title: 'Phở Thìn',
      amount: 90_000,
      kind: 'expense',
      accountId: 'elsewhere',
      categoryId: null,
      occurredAt: '2024-05-12T05:00:00.000Z',
      note: '',
    },
  };
  await open({ receiptDraftId: 'draft', amount: '5' }, aSession(lan));
  await screen.findByText('Ví của yêu cầu gốc · Khoản chi', {}, { timeout: 4000 });
  screen.getByText(/^90.000/);
  screen.getByRole('button', { name: 'Thử lại yêu cầu cũ' });
  screen.getByRole('button', { name: 'Kiểm tra để sửa yêu cầu' });
  expect(screen.queryByLabelText('Số tiền giao dịch')).toBeNull();
  expect(screen.queryByRole('radio')).toBeNull();
});
