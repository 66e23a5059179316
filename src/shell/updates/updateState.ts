import type { InstalledAppInfo } from '@/src/platform/appInstaller';

export type AppUpdateState =
  /** There is no update. */
  | { kind: 'none' }
  | { kind: 'available' }
  /** The user must install this update before using the app. */
  | { kind: 'required' }
  | { kind: 'downloading'; progress: number }
  /** The update is downloaded and can be installed. */
  | { kind: 'downloaded' }
  | { kind: 'needs-user-action'; action: 'install' | 'openSettings' }
  | { kind: 'failed' };

/** The functions that an updater needs from the app. */
export interface UpdateControls {
  installed: InstalledAppInfo;
  state(): AppUpdateState;
  setState(state: AppUpdateState): void;
  isRequired(): boolean;
  setRequired(required: boolean): void;
  /** Returns whether an update may be installed now without asking the user. */
  canInstallNow(): boolean;
  /** Returns the oldest version of the app that the server supports, or null if it supports all. */
  minSupported(): Promise<number | null>;
}

/** Installs updates from TanDry's website or from the Play Store. */
export interface UpdateMethod {
  /** Called when the app starts. Returns a function that stops the updater. */
  start(): () => void;
  /** Returns true if the app must check for updates now, even if the last check was recent. */
  mustCheckNow(): Promise<boolean>;
  check(): Promise<void>;
  /** Called when the user returns to the app. Returns true if an update is being installed. */
  onForeground(): boolean;
  startRequired(): void;
  download(): void;
  install(): void;
  restart(): void;
}

/** Returns the state of a running download. `percent` is rounded down. */
export const createDownloadingState = (percent: number): AppUpdateState => ({
  kind: 'downloading',
  progress: Math.min(100, Math.max(0, Math.floor(percent))),
});
