import * as LocalAuthentication from 'expo-local-authentication';
import { androidApiLevel } from './device';

export type UnlockPrompt = {
  title: string;
  description?: string;
  cancelLabel: string;
  /** Only fingerprint or face; the phone's PIN, pattern or password don't count. */
  biometricOnly?: boolean;
};

export type ScreenLockLevel = 'none' | 'secret' | 'biometric';

/** What the phone's owner has set up to prove who they are. */
export async function getScreenLockLevel(): Promise<ScreenLockLevel> {
  const level = await LocalAuthentication.getEnrolledLevelAsync();
  if (level === LocalAuthentication.SecurityLevel.NONE) return 'none';
  return level === LocalAuthentication.SecurityLevel.SECRET ? 'secret' : 'biometric';
}

/** Rejects when the prompt cannot be shown at all. */
export async function unlock(prompt: UnlockPrompt): Promise<{ success: boolean; reason?: string }> {
  // Android 9 and 10 show no prompt that takes the PIN and, of fingers and faces, only the strong ones.
  const anyFace = !prompt.biometricOnly && androidApiLevel! < 30;
  const result = await LocalAuthentication.authenticateAsync({
    promptMessage: prompt.title,
    promptDescription: prompt.description,
    cancelLabel: prompt.cancelLabel,
    disableDeviceFallback: prompt.biometricOnly ?? false,
    biometricsSecurityLevel: anyFace ? 'weak' : 'strong',
  });
  return result.success ? { success: true } : { success: false, reason: result.error };
}
