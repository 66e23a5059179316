import { OfflineQueuedError } from '@/src/sync/queue/offlineQueuedError';
import { runBulkAction } from './runBulkAction';

const failures: Record<string, () => void> = {
  queued: () => {
    throw new OfflineQueuedError('transaction.update');
  },
  failed: () => {
    throw new Error('Changed elsewhere');
  },
};
const ids = ['saved', 'queued', 'failed', 'saved', 'last'];

test.each([
  [false, ['+saved', '-saved', '+queued', '-queued', '+failed', '-failed', '+last', '-last']],
  [true, ['+saved', '+queued', '+failed', '+last', '-saved', '-queued', '-failed', '-last']],
])(
  'changes the other transactions even if one of them fails (all at once: %s)',
  async (runInParallel, steps) => {
    const log: string[] = [];
    const counts: number[] = [];
    const result = await runBulkAction(
      ids,
      async (id) => {
        log.push(`+${id}`);
        await null;
        log.push(`-${id}`);
        failures[id]?.();
      },
      { runInParallel, onProgress: ({ completedIds }) => counts.push(completedIds.length) },
    );
    expect(result).toEqual({ completedIds: ['saved', 'last'], queuedIds: ['queued'], failedIds: ['failed'] });
    expect(log).toEqual(steps);
    expect(counts).toEqual([1, 1, 1, 2]);
  },
);
