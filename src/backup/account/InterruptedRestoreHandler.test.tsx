import { act } from '@testing-library/react-native';
import { onCloudKeepsakesChanged } from '@/src/keepsakes/cloudKeepsakes';
import { TandryApiClient } from '@/src/session/apiClient';
import { openScreen } from '@/testing/openScreen';
import { aBill } from '@/testing/records';
import { type FakeServer, startFakeServer } from '@/testing/server/startFakeServer';
import { waitUntil } from '@/testing/waitUntil';
import { RestoredPayments } from './InterruptedRestoreHandler';
import { loadPayments, notePayments } from './restorePaymentDetails';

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

test('bills are paid again as soon as the lists hold a restore whose answer was lost, also without a feed', async () => {
  const room = await openScreen(<RestoredPayments />, { bills: [aBill({ status: 'paid' })] }, server);
  const { access_token: token } = server.signIn(room.account);
  const restored = jest.fn();
  onCloudKeepsakesChanged(restored);
  const statuses = () => server.stored('bills', room.account).map(({ status }) => status);
  await act(async () => {
    await waitUntil(() => room.elsewhere.bills.bills.length > 0);
    const payments = await loadPayments(mockApi, token);
    const exported = await mockApi.exportFinance(token);
    const request = { confirmation: 'RESTORE', expectedRevision: exported.revision, export: exported };
    await notePayments(room.account.id, { wanted: payments, replaced: payments });
    await mockApi.restoreFinance(token, request);
    // A server may go on listing what is archived.
    const archived = payments.bills.map((bill) => ({ ...bill, deletedAt: bill.updatedAt }));
    const { listBills } = mockApi;
    jest.spyOn(mockApi, 'listBills').mockImplementation(async (...request) => {
      const { bills } = await listBills(...request);
      return { bills: [...bills, ...archived] };
    });
    expect(statuses()).toEqual(['pending']);
    await room.elsewhere.sync.refreshRemote();
    await waitUntil(() => room.elsewhere.bills.bills[0]?.status === 'paid');
  });
  expect(statuses()).toEqual(['paid']);
  // Their reminders are made anew.
  expect(restored).toHaveBeenCalledWith(room.account.id);
});
