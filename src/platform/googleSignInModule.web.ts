import type { GoogleSignInModule } from './googleSignInModule';

/** Always null, because browsers use Google's sign-in page. */
export const getGoogleSignInModule = (): GoogleSignInModule | null => null;
