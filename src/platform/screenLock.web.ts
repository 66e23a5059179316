import type { ScreenLockLevel, UnlockPrompt } from './screenLock';

/** A page cannot ask for the phone's own lock. */
export const getScreenLockLevel = async (): Promise<ScreenLockLevel> => 'none';

export const unlock = async (_prompt: UnlockPrompt): Promise<{ success: boolean; reason?: string }> => ({
  success: false,
  reason: 'not_enrolled',
});
