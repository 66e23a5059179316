import { useState } from 'react';
import { useSingleAction } from '@/src/design/useSingleAction';
import { getSaveErrorMessage } from '@/src/i18n/saveErrorMessage';
import { isOfflineQueuedError } from '@/src/sync/queue/offlineQueuedError';

/** A section of the planning screen. */
export type PlanningSection = 'method' | 'month' | 'transfer' | 'close';

export type PlanningActions = ReturnType<typeof usePlanningActions>;

/** Runs one action at a time, and remembers its success or error message. */
export function usePlanningActions(month: string) {
  const { busy, run } = useSingleAction<PlanningSection>();
  const [message, setMessage] = useState<{
    month: string;
    section: PlanningSection;
    messageKey: string;
  } | null>(null);
  return {
    busy,
    /** Runs an action. It can return the translation key of a success message. */
    run: (section: PlanningSection, action: () => Promise<unknown>, errorKey: string) =>
      run(section, async () => {
        setMessage(null);
        const messageKey = await action().catch((error) =>
          isOfflineQueuedError(error) ? null : getSaveErrorMessage(error, errorKey),
        );
        if (typeof messageKey === 'string') setMessage({ month, section, messageKey });
      }),
    /** Returns the message for this section, or null if there is none. */
    messageKeyFor: (section: PlanningSection) =>
      message?.month === month && message.section === section ? message.messageKey : null,
    clearMessage: () => setMessage(null),
  };
}
