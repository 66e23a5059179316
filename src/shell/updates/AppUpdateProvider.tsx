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
  /** The update may not be skipped. */
  required: boolean;
  /** Null where the app cannot update itself. */
  installed: InstalledAppInfo | null;
  isPlayChannel: boolean;
  /** Looks for a new version now. */
  retry(): void;
  /** The next step towards the version that the app cannot go on without. */
  startRequired(): void;
  download(): void;
  install(): void;
  restart(): void;
  /** The system's page on which a person lets the app install packages. */
  openSettings(): void;
  openStore(): void;
}

const nothing = () => {};

const AppUpdateContext = createContext<AppUpdate>({
  state: { kind: 'none' },
  required: false,
  installed: null,
  isPlayChannel: false,
  retry: nothing,
  startRequired: nothing,
  download: nothing,
  install: nothing,
  restart: nothing,
  openSettings: nothing,
  openStore: nothing,
});

export const useAppUpdate = (): AppUpdate => use(AppUpdateContext);

export function AppUpdateProvider({ children }: { children: ReactNode }) {
  const [installed] = useState(getInstalledAppInfo);
  return installed ? <SelfUpdating installed={installed}>{children}</SelfUpdating> : children;
}

function SelfUpdating({ installed, children }: { installed: InstalledAppInfo; children: ReactNode }) {
  const [updater] = useState(() => createAppUpdater(installed));
  const { state, required } = useSyncExternalStore(updater.subscribe, updater.snapshot);
  useEffect(() => updater.start(), [updater]);

  const { isPlayChannel, actions } = updater;
  const value = useMemo(
    () => ({ state, required, installed, isPlayChannel, ...actions }),
    [state, required, installed, isPlayChannel, actions],
  );
  return <AppUpdateContext value={value}>{children}</AppUpdateContext>;
}
