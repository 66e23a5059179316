import * as LocalAuthentication from 'expo-local-authentication';
import { androidApiLevel } from './device';

export type UnlockPrompt = {
  title: string;
  description?: string;
  cancelLabel: string;
  /** If true, only a fingerprint or face is accepted, not a PIN or password. */
  biometricOnly?: boolean;
};

export type ScreenLockLevel = 'none' | 'secret' | 'biometric';

/** Returns how securely the phone's screen lock is set up. */
export async function getScreenLockLevel(): Promise<ScreenLockLevel> {
  const level = await LocalAuthentication.getEnrolledLevelAsync();
  if (level === LocalAuthentication.SecurityLevel.NONE) return 'none';
  return level === LocalAuthentication.SecurityLevel.SECRET ? 'secret' : 'biometric';
}

/** Asks the user to unlock with a fingerprint, face or PIN. Rejects if the prompt can't be shown. */
export async function showUnlockPrompt(prompt: UnlockPrompt): Promise<{ success: boolean; reason?: string }> {
  // Android 9 and 10 can only accept the PIN if weak biometrics are accepted too.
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
