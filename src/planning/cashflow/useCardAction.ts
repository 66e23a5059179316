import { useCallback, useState } from 'react';
import { useSingleAction } from '@/src/design/useSingleAction';

/** The success or error message of an action, as a translation key. */
export interface ActionMessage {
  messageKey: string;
  isError: boolean;
}

export type CardAction = ReturnType<typeof useCardAction>;

/** Runs the actions of a card one at a time, and remembers the message of the last action. */
export function useCardAction() {
  const { busy, run: runSingle } = useSingleAction<'step'>();
  const [message, setMessage] = useState<ActionMessage | null>(null);

  /** Runs an action. It can return the translation key of a success message. */
  const run = useCallback(
    (action: () => Promise<string | null>, errorKey: string) =>
      runSingle('step', async () => {
        setMessage(null);
        try {
          const messageKey = await action();
          if (messageKey) setMessage({ messageKey, isError: false });
        } catch {
          setMessage({ messageKey: errorKey, isError: true });
        }
      }),
    [runSingle],
  );
  const clearMessage = useCallback(() => setMessage(null), []);
  return { busy: busy !== null, message, run, clearMessage };
}
