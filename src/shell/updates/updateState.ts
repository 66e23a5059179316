import type { InstalledAppInfo } from '@/src/platform/appInstaller';

export type AppUpdateState =
  /** No update is known. */
  | { kind: 'none' }
  | { kind: 'available' }
  /** The app can't be used without this update. */
  | { kind: 'required' }
  | { kind: 'downloading'; progress: number }
  /** Verified and ready to install, or already passed to the system's installer. */
  | { kind: 'downloaded' }
  | { kind: 'needs-user-action'; action: 'install' | 'openSettings' }
  | { kind: 'failed' };

/** The state and functions that both update methods use. */
export interface UpdateControls {
  installed: InstalledAppInfo;
  state(): AppUpdateState;
  setState(state: AppUpdateState): void;
  isRequired(): boolean;
  setRequired(required: boolean): void;
  /** Returns whether a downloaded update may be installed now without asking the user. */
  canInstallNow(): boolean;
  /** Returns the lowest version code that the server supports, or null if it sets no limit. */
  minSupported(): Promise<number | null>;
}

/** A way to install updates: from the website or through the Play Store. */
export interface UpdateMethod {
  /** Called once when the app starts to check for updates. Returns a function to clean up. */
  start(): () => void;
  /** Returns whether to check for updates now, even if the last check was recent. */
  mustCheckNow(): Promise<boolean>;
  check(): Promise<void>;
  /** Called when the app returns to the foreground. Returns whether it installs an update. */
  onForeground(): boolean;
  startRequired(): void;
  download(): void;
  install(): void;
  restart(): void;
}

/** Rounds the progress down to a whole number from 0 to 100. */
export const createDownloadingState = (percent: number): AppUpdateState => ({
  kind: 'downloading',
  progress: Math.min(100, Math.max(0, Math.floor(percent))),
});
