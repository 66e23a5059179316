import type { GoogleAccount } from './googleAccount';

/** In a browser Google signs people in on its own page. */
export const googleAccount = (): GoogleAccount | null => null;
