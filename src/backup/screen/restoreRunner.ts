import { isDiskFull } from '@/src/platform/diskFull';
import type { RefreshOptions } from '@/src/sync/useServerLoad';

export interface RestoreSteps {
  /** Whether the screen that started the restore is still open. */
  isCurrent(): boolean;
  restore(): Promise<unknown>;
  /** Reloads the lists after the restore. */
  refresh(): Promise<unknown>;
}

export type RestoreResult =
  'busy' | 'session-changed' | 'disk-full' | 'unconfirmed' | 'refresh-failed' | 'restored';
export type RestoreRunner = (steps: RestoreSteps) => Promise<RestoreResult>;

/** Creates a function that doesn't repeat a restore after a lost reply, because the server may have finished it. */
export function createRestoreRunner(): RestoreRunner {
  let isRunning = false;
  let isRestored = false;
  let hasFailed = false;

  return async ({ isCurrent, restore, refresh }) => {
    const getResultUnlessSessionChanged = (result: RestoreResult) =>
      isCurrent() ? result : 'session-changed';
    if (isRunning) return 'busy';
    if (!isCurrent()) return 'session-changed';
    if (hasFailed) return 'unconfirmed';
    isRunning = true;
    try {
      if (!isRestored) {
        try {
          await restore();
        } catch (error) {
          if (isDiskFull(error)) return getResultUnlessSessionChanged('disk-full');
          hasFailed = true;
          return getResultUnlessSessionChanged('unconfirmed');
        }
        isRestored = true;
      }
      if (!isCurrent()) return 'session-changed';
      try {
        await refresh();
      } catch {
        return getResultUnlessSessionChanged('refresh-failed');
      }
      return getResultUnlessSessionChanged('restored');
    } finally {
      isRunning = false;
    }
  };
}

type Refresh = (options: RefreshOptions) => Promise<unknown>;

/** Reloads all lists, even if one of them fails. Throws the first error at the end. */
export async function refreshRestoredProviders(refreshFunctions: Refresh[]): Promise<void> {
  const results = await Promise.allSettled(
    refreshFunctions.map(async (refresh) => refresh({ throwOnError: true })),
  );
  for (const result of results) if (result.status === 'rejected') throw result.reason;
}
