import { createLock } from './locks';

/** A phone opens a photo whole. One of 50 megapixels takes 400 MB: a cheap phone has no room for a second one. */
export const withPhotoLock = createLock();
