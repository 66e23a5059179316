import { loadKeepsakeCollection } from '@/src/keepsakes/cloudKeepsakes';
import { listKeepsakes } from '@/src/keepsakes/keepsakeStore';
import { sendableMutationCount } from '@/src/sync/queue/mutationConflicts';
import { createSession, lanId } from '@/testing/WithAuth';
import { sendWaitingChanges } from './sendAllPendingChanges';

jest.mock('@/src/sync/queue/mutationConflicts', () => ({ sendableMutationCount: jest.fn(async () => 0) }));
jest.mock('@/src/keepsakes/keepsakeStore', () => ({ listKeepsakes: jest.fn(async () => []) }));
jest.mock('@/src/keepsakes/cloudKeepsakes', () => ({ loadKeepsakeCollection: jest.fn() }));

const session = createSession(lanId, 'token');

test.each([
  [[0], 'goes on'],
  [[3, 1, 0], 'goes on'],
  [[3, 3], 'stops'],
])('with %j changes left after each try, a backup %s', async (counts, outcome) => {
  for (const count of counts) jest.mocked(sendableMutationCount).mockResolvedValueOnce(count);
  const flush = jest.fn(async () => {});
  const sent = sendWaitingChanges(flush, session);
  if (outcome === 'stops') await expect(sent).rejects.toThrow('Còn thay đổi chưa gửi được.');
  else await sent;
  expect(flush).toHaveBeenCalledTimes(counts.length);
});

test('a keepsake that waits is sent too, and prevents no backup when it can’t be', async () => {
  jest.mocked(listKeepsakes).mockResolvedValue([{} as never]);
  jest.mocked(loadKeepsakeCollection).mockRejectedValue(new Error('Its photo is gone'));
  await sendWaitingChanges(async () => {}, session);
  expect(loadKeepsakeCollection).toHaveBeenCalledWith('token', lanId);
});
