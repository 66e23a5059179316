import { pendingMutationCount } from '@/src/sync/queue/mutationQueue';
import { sendWaitingChanges } from './sendWaitingChanges';

jest.mock('@/src/sync/queue/mutationQueue', () => ({ pendingMutationCount: jest.fn() }));

test.each([
  [[0], 'goes on'],
  [[3, 1, 0], 'goes on'],
  [[3, 3], 'stops'],
])('with %j changes left after each try, a backup %s', async (counts, outcome) => {
  for (const count of counts) jest.mocked(pendingMutationCount).mockResolvedValueOnce(count);
  const flush = jest.fn(async () => {});
  const sent = sendWaitingChanges(flush, 'lan');
  if (outcome === 'stops') await expect(sent).rejects.toThrow('Còn thay đổi chưa gửi được.');
  else await sent;
  expect(flush).toHaveBeenCalledTimes(counts.length);
});
