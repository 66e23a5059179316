import type { AppPackages } from './appInstaller';

/** A page is as new as its last reload. */
export const appPackages = (): AppPackages | null => null;
