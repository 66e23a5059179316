import type { ScreenLockLevel, UnlockPrompt } from '@/src/platform/screenLock';

/**
 * Replaces the phone's screen lock. `outcome` is the result of the next prompt, and `prompts` has all prompts so far.
 */
export const fakeScreenLock = {
  level: 'none' as ScreenLockLevel,
  /** An Error means that the prompt can't be shown. */
  outcome: { success: true } as { success: boolean; reason?: string } | Error,
  prompts: [] as UnlockPrompt[],
};

export const getScreenLockLevel = async (): Promise<ScreenLockLevel> => fakeScreenLock.level;

export async function showUnlockPrompt(prompt: UnlockPrompt): Promise<{ success: boolean; reason?: string }> {
  fakeScreenLock.prompts.push(prompt);
  if (fakeScreenLock.outcome instanceof Error) throw fakeScreenLock.outcome;
  return fakeScreenLock.outcome;
}
