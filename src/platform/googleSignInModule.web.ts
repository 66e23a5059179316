import type { GoogleSignInModule } from './googleSignInModule';

/** Browsers use Google's sign-in page instead. */
export const getGoogleSignInModule = (): GoogleSignInModule | null => null;
