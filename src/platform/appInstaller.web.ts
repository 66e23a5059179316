import type { AppInstaller } from './appInstaller';

/** A web page gets updates when it is reloaded. */
export const getAppInstaller = (): AppInstaller | null => null;
