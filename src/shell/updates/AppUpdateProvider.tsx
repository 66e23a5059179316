import {
  createContext,
  type ReactNode,
  use,
  useEffect,
  useMemo,
  useState,
  useSyncExternalStore,
} from 'react';
import type { InstalledAppInfo } from '@/src/platform/appInstaller';
import { getInstalledAppInfo } from './androidAppUpdates';
import { createAppUpdater } from './appUpdater';
import type { AppUpdateState } from './updateState';

export interface AppUpdate {
  state: AppUpdateState;
  /** True if the user must install the update before using the app. */
  required: boolean;
  /** The installed version, or null if the app can't install updates on this device. */
  installed: InstalledAppInfo | null;
  isPlayChannel: boolean;
  /** Checks again whether there is an update. */
  retry(): void;
  /** Downloads or installs a required update. */
  startRequired(): void;
  download(): void;
  install(): void;
  restart(): void;
  /** Opens the phone's settings, where the user can allow the app to install updates. */
  openSettings(): void;
  openStore(): void;
}

const doNothing = () => {};

const AppUpdateContext = createContext<AppUpdate>({
  state: { kind: 'none' },
  required: false,
  installed: null,
  isPlayChannel: false,
  retry: doNothing,
  startRequired: doNothing,
  download: doNothing,
  install: doNothing,
  restart: doNothing,
  openSettings: doNothing,
  openStore: doNothing,
});

export const useAppUpdate = (): AppUpdate => use(AppUpdateContext);

export function AppUpdateProvider({ children }: { children: ReactNode }) {
  const [installed] = useState(getInstalledAppInfo);
  return installed ? <UpdaterProvider installed={installed}>{children}</UpdaterProvider> : children;
}

function UpdaterProvider({ installed, children }: { installed: InstalledAppInfo; children: ReactNode }) {
  const [updater] = useState(() => createAppUpdater(installed));
  const { state, required } = useSyncExternalStore(updater.subscribe, updater.snapshot);
  useEffect(() => updater.start(), [updater]);

  const { isPlayChannel, actions } = updater;
  const contextValue = useMemo(
    () => ({ state, required, installed, isPlayChannel, ...actions }),
    [state, required, installed, isPlayChannel, actions],
  );
  return <AppUpdateContext value={contextValue}>{children}</AppUpdateContext>;
}
