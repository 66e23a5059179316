import { loadKeepsakeCollection } from '@/src/keepsakes/cloudKeepsakes';
import { listKeepsakes } from '@/src/keepsakes/keepsakeStore';
import { countSendableMutations } from '@/src/sync/queue/mutationConflicts';
import { createSession, lanId } from '@/testing/WithAuth';
import { sendAllPendingChanges } from './sendAllPendingChanges';

jest.mock('@/src/sync/queue/mutationConflicts', () => ({ countSendableMutations: jest.fn(async () => 0) }));
jest.mock('@/src/keepsakes/keepsakeStore', () => ({ listKeepsakes: jest.fn(async () => []) }));
jest.mock('@/src/keepsakes/cloudKeepsakes', () => ({ loadKeepsakeCollection: jest.fn() }));

const session = createSession(lanId, 'token');

test.each([
  [[0], true],
  [[3, 1, 0], true],
  [[3, 3], false],
])('sends all changes to the server before a backup', async (countsAfterAttempts, isAllowed) => {
  for (const count of countsAfterAttempts) jest.mocked(countSendableMutations).mockResolvedValueOnce(count);
  const flush = jest.fn(async () => {});
  const sending = sendAllPendingChanges(flush, session);
  if (isAllowed) await sending;
  else await expect(sending).rejects.toThrow('Còn thay đổi chưa gửi được.');
  expect(flush).toHaveBeenCalledTimes(countsAfterAttempts.length);
});

test("allows a backup even if keepsakes can't be uploaded", async () => {
  jest.mocked(listKeepsakes).mockResolvedValue([{} as never]);
  jest.mocked(loadKeepsakeCollection).mockRejectedValue(new Error('Its photo is gone'));
  await sendAllPendingChanges(async () => {}, session);
  expect(loadKeepsakeCollection).toHaveBeenCalledWith('token', lanId);
});
