import { ApiError } from '@/src/session/apiClient';
import { aSession, lan } from '@/testing/signedIn';
import { listPendingMutations } from './heldQueue';
import { sendOrQueue } from './sendOrQueue';

let mockClock = Date.parse('2026-03-02T05:00:00.000Z');
const mockAsked: string[] = [];
jest.mock('@/src/session/tandryApi', () => ({
  tandryApi: {
    async updateBill(_token: string, id: string) {
      mockAsked.push(id);
      mockClock += 12_000;
      throw new mockNoAnswer('', 0);
    },
  },
}));
const mockNoAnswer = ApiError;

test('after a change that got no answer, the next ones go straight into the queue', async () => {
  jest.spyOn(Date, 'now').mockImplementation(() => mockClock);
  const change = (id: string) =>
    sendOrQueue(aSession(lan), { kind: 'bill.update', payload: { id, request: { expectedVersion: 1 } } });
  for (const id of ['power', 'water', 'rent']) expect(await change(id)).toBeNull();
  expect(mockAsked).toEqual(['power']);
  mockClock += 60_000;
  await change('phone');
  expect(mockAsked).toEqual(['power', 'phone']);
  expect(await listPendingMutations(lan)).toHaveLength(4);
});
