import { useCallback, useState } from 'react';
import { useSingleAction } from '@/src/design/useSingleAction';

/** How a step ended, as a key of the card's texts. */
export interface Ending {
  text: string;
  failed: boolean;
}

export type CardStep = ReturnType<typeof useCardStep>;

/** Takes one step at a time on a card, and keeps the sentence that tells how it ended. */
export function useCardStep() {
  const { busy, run } = useSingleAction<'step'>();
  const [ending, setEnding] = useState<Ending | null>(null);

  /** The step may give a sentence; `failure` is for one that fails. */
  const take = useCallback(
    (step: () => Promise<string | null>, failure: string) =>
      run('step', async () => {
        setEnding(null);
        try {
          const text = await step();
          if (text) setEnding({ text, failed: false });
        } catch {
          setEnding({ text: failure, failed: true });
        }
      }),
    [run],
  );
  const forget = useCallback(() => setEnding(null), []);
  return { busy: busy !== null, ending, take, forget };
}
