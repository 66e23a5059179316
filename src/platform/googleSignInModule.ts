import { TurboModuleRegistry } from 'react-native';

/** Google's own sign-in on the phone. */
export interface GoogleSignInModule {
  configure(options: { webClientId: string }): void | Promise<void>;
  hasPlayServices(): Promise<boolean>;
  signIn(): Promise<unknown>;
  signOut(): Promise<unknown>;
}

/** Null in the builds that leave its native side out. */
export function googleSignInModule(): GoogleSignInModule | null {
  // Loading the package without its native side ends the app, whatever is caught here.
  if (!TurboModuleRegistry.get('RNGoogleSignin')) return null;
  const google =
    require('@react-native-google-signin/google-signin') as typeof import('@react-native-google-signin/google-signin');
  return google.GoogleSignin;
}
