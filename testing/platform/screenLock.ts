import type { ScreenLockLevel, UnlockPrompt } from '@/src/platform/screenLock';

/** Simulates the phone's screen lock. `outcome` is the result of the next unlock prompt. */
export const fakeScreenLock = {
  level: 'none' as ScreenLockLevel,
  /** If this is an Error, the phone can't show the prompt. */
  outcome: { success: true } as { success: boolean; reason?: string } | Error,
  prompts: [] as UnlockPrompt[],
};

export const getScreenLockLevel = async (): Promise<ScreenLockLevel> => fakeScreenLock.level;

export async function showUnlockPrompt(prompt: UnlockPrompt): Promise<{ success: boolean; reason?: string }> {
  fakeScreenLock.prompts.push(prompt);
  if (fakeScreenLock.outcome instanceof Error) throw fakeScreenLock.outcome;
  return fakeScreenLock.outcome;
}
