import { isDiskFull } from '@/src/platform/diskFull';
import type { RefreshOptions } from '@/src/sync/useServerLoad';

export interface RestoreSteps {
  /** Whether the person is still there to see what comes of it. */
  isCurrent(): boolean;
  restore(): Promise<unknown>;
  /** Shows what was restored. */
  refresh(): Promise<unknown>;
}

export type RestoreOutcome =
  'busy' | 'session-changed' | 'disk-full' | 'unconfirmed' | 'refresh-failed' | 'restored';
export type RestoreRunner = (steps: RestoreSteps) => Promise<RestoreOutcome>;

/**
 * Makes sure that a chosen file is restored at most once: after a success only the showing is tried again, and after a
 * failure nothing is, since it may have been a success whose answer was lost. Only a full disk is a sure answer.
 */
export function createRestoreRunner(): RestoreRunner {
  let running = false;
  let done = false;
  let failed = false;

  return async ({ isCurrent, restore, refresh }) => {
    const unlessGone = (outcome: RestoreOutcome) => (isCurrent() ? outcome : 'session-changed');
    if (running) return 'busy';
    if (!isCurrent()) return 'session-changed';
    if (failed) return 'unconfirmed';
    running = true;
    try {
      if (!done) {
        try {
          await restore();
        } catch (failure) {
          if (isDiskFull(failure)) return unlessGone('disk-full');
          failed = true;
          return unlessGone('unconfirmed');
        }
        done = true;
      }
      if (!isCurrent()) return 'session-changed';
      try {
        await refresh();
      } catch {
        return unlessGone('refresh-failed');
      }
      return unlessGone('restored');
    } finally {
      running = false;
    }
  };
}

type Refresh = (options: RefreshOptions) => Promise<unknown>;

/** Loads all lists anew. One that can't be loaded keeps no other from it, and is told at the end. */
export async function refreshRestoredProviders(refreshers: Refresh[]): Promise<void> {
  const ends = await Promise.allSettled(refreshers.map(async (refresh) => refresh({ throwOnError: true })));
  for (const end of ends) if (end.status === 'rejected') throw end.reason;
}
