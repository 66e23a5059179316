import { createLock } from './locks';

/**
 * Allows only one photo in memory at a time. Phones decode a photo as a whole: one of 50 megapixels takes 400 MB, and
 * cheap phones don't have enough memory for two.
 */
export const withPhotoLock = createLock();
