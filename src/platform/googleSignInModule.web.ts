import type { GoogleAccount } from './googleSignInModule';

/** In a browser Google signs people in on its own page. */
export const googleAccount = (): GoogleAccount | null => null;
