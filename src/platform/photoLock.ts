import { createLock } from './locks';

/**
 * Allows only one photo in memory at a time. A large photo takes 400 MB, and cheap phones don't have enough memory for
 * two.
 */
export const withPhotoLock = createLock();
