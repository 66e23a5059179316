import type { ScreenLockLevel, UnlockPrompt } from '@/src/platform/screenLock';

/** The phone's own lock: what is set up, how the next prompt ends, and the prompts so far. */
export const phoneLock = {
  level: 'none' as ScreenLockLevel,
  /** An Error stands for a prompt that cannot be shown. */
  outcome: { success: true } as { success: boolean; reason?: string } | Error,
  prompts: [] as UnlockPrompt[],
};

export const getScreenLockLevel = async (): Promise<ScreenLockLevel> => phoneLock.level;

export async function unlock(prompt: UnlockPrompt): Promise<{ success: boolean; reason?: string }> {
  phoneLock.prompts.push(prompt);
  if (phoneLock.outcome instanceof Error) throw phoneLock.outcome;
  return phoneLock.outcome;
}
