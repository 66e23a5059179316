import { isDiskFull } from '@/src/platform/diskFull';
import type { RefreshOptions } from '@/src/sync/useServerLoad';

export interface RestoreSteps {
  /** Returns true while the screen that started the restore is open. */
  isCurrent(): boolean;
  restore(): Promise<unknown>;
  /** Reloads the lists after the restore. */
  refresh(): Promise<unknown>;
}

export type RestoreResult =
  'busy' | 'session-changed' | 'disk-full' | 'unconfirmed' | 'refresh-failed' | 'restored';
export type RestoreRunner = (steps: RestoreSteps) => Promise<RestoreResult>;

/** Creates a function that doesn't repeat a restore that may have succeeded. */
export function createRestoreRunner(): RestoreRunner {
  let isRestoreRunning = false;
  let isRestoreFinished = false;
  let hasRestoreFailed = false;

  return async ({ isCurrent, restore, refresh }) => {
    const getResultUnlessSessionChanged = (result: RestoreResult) =>
      isCurrent() ? result : 'session-changed';
    if (isRestoreRunning) return 'busy';
    if (!isCurrent()) return 'session-changed';
    if (hasRestoreFailed) return 'unconfirmed';
    isRestoreRunning = true;
    try {
      if (!isRestoreFinished) {
        try {
          await restore();
        } catch (error) {
          if (isDiskFull(error)) return getResultUnlessSessionChanged('disk-full');
          hasRestoreFailed = true;
          return getResultUnlessSessionChanged('unconfirmed');
        }
        isRestoreFinished = true;
      }
      if (!isCurrent()) return 'session-changed';
      try {
        await refresh();
      } catch {
        return getResultUnlessSessionChanged('refresh-failed');
      }
      return getResultUnlessSessionChanged('restored');
    } finally {
      isRestoreRunning = false;
    }
  };
}

type Refresh = (options: RefreshOptions) => Promise<unknown>;

/** Reloads all lists, even if one of them fails. */
export async function refreshRestoredProviders(refreshFunctions: Refresh[]): Promise<void> {
  const refreshResults = await Promise.allSettled(
    refreshFunctions.map(async (refresh) => refresh({ throwOnError: true })),
  );
  for (const result of refreshResults) if (result.status === 'rejected') throw result.reason;
}
