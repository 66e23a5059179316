import type { AppInstaller } from './appInstaller';

/** Always null, because a web page is updated when it is reloaded. */
export const getAppInstaller = (): AppInstaller | null => null;
