import type { InstalledAppInfo } from '@/src/platform/appInstaller';

export type AppUpdateState =
  /** Nothing to offer, as far as anybody has looked. */
  | { kind: 'none' }
  | { kind: 'available' }
  /** The app cannot go on without it. */
  | { kind: 'required' }
  | { kind: 'downloading'; progress: number }
  /** Checked and ready, or already handed to the system. */
  | { kind: 'downloaded' }
  | { kind: 'needs-user-action'; action: 'install' | 'openSettings' }
  | { kind: 'failed' };

/** What every road to a new version shares. */
export interface UpdateDesk {
  installed: InstalledAppInfo;
  state(): AppUpdateState;
  show(state: AppUpdateState): void;
  isRequired(): boolean;
  require(required: boolean): void;
  /** Whether an update that is ready may be installed without asking. */
  canApply(): boolean;
  /** The lowest version that the server still serves, if it says so. */
  minSupported(): Promise<number | null>;
}

/** How a new version comes to the phone: from the web site or through the store. */
export interface UpdateRoad {
  /** Called once, from when on its news may be shown. Gives the function that ends it. */
  enter(): () => void;
  /** A reason of its own to look now, whenever it looked last. */
  mustCheck(): Promise<boolean>;
  check(): Promise<void>;
  /** The app is in front again. False: there was nothing to do. */
  resume(): boolean;
  startRequired(): void;
  download(): void;
  install(): void;
  restart(): void;
}

/** From 0 to 100, in whole steps. */
export const downloadingAt = (percent: number): AppUpdateState => ({
  kind: 'downloading',
  progress: Math.min(100, Math.max(0, Math.floor(percent))),
});
