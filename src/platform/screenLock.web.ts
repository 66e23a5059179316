import type { ScreenLockLevel, UnlockPrompt } from './screenLock';

/** Always 'none', because web pages can't use the screen lock of the device. */
export const getScreenLockLevel = async (): Promise<ScreenLockLevel> => 'none';

export const showUnlockPrompt = async (
  _prompt: UnlockPrompt,
): Promise<{ success: boolean; reason?: string }> => ({
  success: false,
  reason: 'not_enrolled',
});
