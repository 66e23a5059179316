import type { GoogleSignInModule } from './googleSignInModule';

/** In a browser Google signs people in on its own page. */
export const googleSignInModule = (): GoogleSignInModule | null => null;
