import type { ScreenLockLevel, UnlockPrompt } from '@/src/platform/screenLock';

/** Simulates the screen lock of the phone. `outcome` is the result of the next attempt to unlock it. */
export const fakeScreenLock = {
  level: 'none' as ScreenLockLevel,
  /** An Error means that the phone can't ask the user to unlock it. */
  outcome: { success: true } as { success: boolean; reason?: string } | Error,
  prompts: [] as UnlockPrompt[],
};

export const getScreenLockLevel = async (): Promise<ScreenLockLevel> => fakeScreenLock.level;

export async function showUnlockPrompt(prompt: UnlockPrompt): Promise<{ success: boolean; reason?: string }> {
  fakeScreenLock.prompts.push(prompt);
  if (fakeScreenLock.outcome instanceof Error) throw fakeScreenLock.outcome;
  return fakeScreenLock.outcome;
}
