import { TurboModuleRegistry } from 'react-native';

/** Google's native sign-in on Android. */
export interface GoogleSignInModule {
  configure(options: { webClientId: string }): void | Promise<void>;
  hasPlayServices(): Promise<boolean>;
  signIn(): Promise<unknown>;
  signOut(): Promise<unknown>;
}

/** Returns null if this build doesn't include the native module. */
export function getGoogleSignInModule(): GoogleSignInModule | null {
  // If the native module is missing, loading the package crashes the app, even inside try/catch.
  if (!TurboModuleRegistry.get('RNGoogleSignin')) return null;
  const googleSignInPackage =
    require('@react-native-google-signin/google-signin') as typeof import('@react-native-google-signin/google-signin');
  return googleSignInPackage.GoogleSignin;
}
