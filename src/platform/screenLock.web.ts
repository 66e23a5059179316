import type { EnrolledLevel, UnlockPrompt } from './screenLock';

/** A page cannot ask for the phone's own lock. */
export const enrolledLevel = async (): Promise<EnrolledLevel> => 'none';

export const unlock = async (_prompt: UnlockPrompt): Promise<{ success: boolean; reason?: string }> => ({
  success: false,
  reason: 'not_enrolled',
});
