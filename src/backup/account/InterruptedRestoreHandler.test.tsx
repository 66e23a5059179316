import { act } from '@testing-library/react-native';
import { onCloudKeepsakesChanged } from '@/src/keepsakes/cloudKeepsakes';
import { TandryApiClient } from '@/src/session/apiClient';
import { openScreen } from '@/testing/openScreen';
import { aBill } from '@/testing/records';
import { type FakeServer, startFakeServer } from '@/testing/server/startFakeServer';
import { waitUntil } from '@/testing/waitUntil';
import { InterruptedRestoreHandler } from './InterruptedRestoreHandler';
import { loadPayments, saveImportedPayments } from './restorePaymentDetails';

jest.mock('@/src/session/supabase', () => ({ supabase: async () => null }));
let mockApi: TandryApiClient;
jest.mock('@/src/session/tandryApi', () => ({
  get tandryApi() {
    return mockApi;
  },
}));

let server: FakeServer;
beforeAll(async () => {
  server = await startFakeServer();
  mockApi = new TandryApiClient(server.address);
});
afterAll(() => server.stop());

test('paid bills stay paid after an interrupted restore', async () => {
  const app = await openScreen(<InterruptedRestoreHandler />, { bills: [aBill({ status: 'paid' })] }, server);
  const { access_token: token } = server.signIn(app.account);
  const onKeepsakesChanged = jest.fn();
  onCloudKeepsakesChanged(onKeepsakesChanged);
  const getStatuses = () => server.stored('bills', app.account).map(({ status }) => status);
  await act(async () => {
    await waitUntil(() => app.providers.bills.bills.length > 0);
    const payments = await loadPayments(mockApi, token);
    const exported = await mockApi.exportFinance(token);
    const request = { confirmation: 'RESTORE', expectedRevision: exported.revision, export: exported };
    await saveImportedPayments(app.account.id, { wanted: payments, replaced: payments });
    await mockApi.restoreFinance(token, request);
    // The server may also return archived records.
    const archived = payments.bills.map((bill) => ({ ...bill, deletedAt: bill.updatedAt }));
    const { listBills } = mockApi;
    jest.spyOn(mockApi, 'listBills').mockImplementation(async (...request) => {
      const { bills } = await listBills(...request);
      return { bills: [...bills, ...archived] };
    });
    expect(getStatuses()).toEqual(['pending']);
    await app.providers.sync.refreshRemote();
    await waitUntil(() => app.providers.bills.bills[0]?.status === 'paid');
  });
  expect(getStatuses()).toEqual(['paid']);
  // The reminders for the restored records are scheduled again.
  expect(onKeepsakesChanged).toHaveBeenCalledWith(app.account.id);
});
