import { createLock } from './locks';

/** Allows only one photo in memory at a time, because a large photo can take 400 MB. */
export const withPhotoLock = createLock();
