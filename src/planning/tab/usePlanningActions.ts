import { useState } from 'react';
import { useSingleAction } from '@/src/design/useSingleAction';
import { saveErrorMessage } from '@/src/i18n/saveErrorMessage';
import { isOfflineQueuedError } from '@/src/sync/queue/offlineQueuedError';

/** The part of the page where something was pressed, and where the person reads how it ended. */
export type Section = 'method' | 'month' | 'transfer' | 'close';

export type PlanningSteps = ReturnType<typeof usePlanningSteps>;

/** Changes the plan in one way at a time, and keeps the sentence (a key of the planning texts) that tells how it ended. */
export function usePlanningSteps(month: string) {
  const { busy, run } = useSingleAction<Section>();
  const [ending, setEnding] = useState<{ month: string; section: Section; key: string } | null>(null);
  return {
    busy,
    /** The step may give a sentence. What waits for a connection is done, as far as the person is concerned. */
    take: (section: Section, step: () => Promise<unknown>, failed: string) =>
      run(section, async () => {
        setEnding(null);
        const key = await step().catch((failure) =>
          isOfflineQueuedError(failure) ? null : saveErrorMessage(failure, failed),
        );
        if (typeof key === 'string') setEnding({ month, section, key });
      }),
    /** What happened in another month is no news in this one. */
    endingIn: (section: Section) =>
      ending?.month === month && ending.section === section ? ending.key : null,
    forget: () => setEnding(null),
  };
}
