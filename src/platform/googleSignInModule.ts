import { TurboModuleRegistry } from 'react-native';

/** Google's native sign-in on Android. */
export interface GoogleSignInModule {
  configure(options: { webClientId: string }): void | Promise<void>;
  hasPlayServices(): Promise<boolean>;
  signIn(): Promise<unknown>;
  signOut(): Promise<unknown>;
}

/** Returns null if this version of the app doesn't contain the native module. */
export function getGoogleSignInModule(): GoogleSignInModule | null {
  // Without the native module, loading the package would crash the app.
  if (!TurboModuleRegistry.get('RNGoogleSignin')) return null;
  const googleSignInPackage =
    require('@react-native-google-signin/google-signin') as typeof import('@react-native-google-signin/google-signin');
  return googleSignInPackage.GoogleSignin;
}
