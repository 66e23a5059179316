import * as LocalAuthentication from 'expo-local-authentication';
import { androidApiLevel } from './device';

export type UnlockPrompt = {
  title: string;
  description?: string;
  cancelLabel: string;
  /** Accepts only a fingerprint or face, not the phone's PIN, pattern or password. */
  biometricOnly?: boolean;
};

export type ScreenLockLevel = 'none' | 'secret' | 'biometric';

/** Returns the strongest unlock method that is set up on the phone. */
export async function getScreenLockLevel(): Promise<ScreenLockLevel> {
  const level = await LocalAuthentication.getEnrolledLevelAsync();
  if (level === LocalAuthentication.SecurityLevel.NONE) return 'none';
  return level === LocalAuthentication.SecurityLevel.SECRET ? 'secret' : 'biometric';
}

/** Asks the user to unlock with a fingerprint, face or PIN. Rejects if the prompt can't be shown. */
export async function showUnlockPrompt(prompt: UnlockPrompt): Promise<{ success: boolean; reason?: string }> {
  // On Android 9 and 10, only a prompt that accepts weak biometrics can also accept the PIN.
  const acceptsWeakBiometrics = !prompt.biometricOnly && androidApiLevel! < 30;
  const result = await LocalAuthentication.authenticateAsync({
    promptMessage: prompt.title,
    promptDescription: prompt.description,
    cancelLabel: prompt.cancelLabel,
    disableDeviceFallback: prompt.biometricOnly ?? false,
    biometricsSecurityLevel: acceptsWeakBiometrics ? 'weak' : 'strong',
  });
  return result.success ? { success: true } : { success: false, reason: result.error };
}
