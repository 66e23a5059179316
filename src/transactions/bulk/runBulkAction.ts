import { isOfflineQueuedError } from '@/src/sync/queue/offlineQueuedError';

/** Every id is in one of these, in the order in which it was dealt with. */
export interface BulkActionResult {
  completedIds: string[];
  /** Saved on the device, to be sent later. */
  queuedIds: string[];
  failedIds: string[];
}

interface BulkActionOptions {
  /** Starts them all at once: what device-only mode is asked for together, it writes together. */
  together?: boolean;
  onProgress?: (soFar: BulkActionResult) => void;
}

/** Does the same to each of these records, one after another unless told otherwise. A failure doesn't hold up the rest. */
export async function runBulkAction(
  ids: string[],
  action: (id: string) => Promise<unknown>,
  { together = false, onProgress }: BulkActionOptions = {},
): Promise<BulkActionResult> {
  const result: BulkActionResult = { completedIds: [], queuedIds: [], failedIds: [] };
  const attempt = async (id: string): Promise<keyof BulkActionResult> => {
    try {
      await action(id);
      return 'completedIds';
    } catch (error) {
      return isOfflineQueuedError(error) ? 'queuedIds' : 'failedIds';
    }
  };
  const distinct = [...new Set(ids)];
  const started = together ? distinct.map(attempt) : [];
  for (const [index, id] of distinct.entries()) {
    result[await (started[index] ?? attempt(id))].push(id);
    onProgress?.(result);
  }
  return result;
}
