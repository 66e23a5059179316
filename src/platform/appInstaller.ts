import * as Application from 'expo-application';
import { getContentUriAsync } from 'expo-file-system/legacy';
import { startActivityAsync } from 'expo-intent-launcher';
import {
  addNetworkStateListener,
  getNetworkStateAsync,
  type NetworkState,
  NetworkStateType,
} from 'expo-network';
import {
  getBatteryLevelSync,
  getInstallerPackageNameSync,
  isBatteryChargingSync,
  supportedAbisSync,
} from 'react-native-device-info';
import { androidApiLevel } from './device';
import { sha256, toHex } from './encryption';
import { getFileInfo, readBytes } from './files';

/** The app as the phone has installed it. */
export interface InstalledAppInfo {
  playStore: boolean;
  packageName: string;
  abis: string[];
  /** Android's API level. */
  sdk: number;
  versionCode: number;
  version: string;
}

export interface DeviceConditions {
  /** The connection costs nothing by the megabyte. */
  unmetered: boolean;
  batteryPercent: number;
  charging: boolean;
}

export type PackageFacts = [uri: string, bytes: number, sha256: string, versionCode: number, version: string];

/** What the phone knows of its packages, and how it gets new ones. */
export interface AppPackages {
  getInstalledAppInfo(): InstalledAppInfo;
  /** Rejects unless the file is that very release. */
  verifyDownloadedApk(...facts: PackageFacts): Promise<unknown>;
  canInstallUpdates(): boolean;
  openInstallPermissionSettings(): Promise<unknown>;
  openInstaller(...facts: PackageFacts): Promise<unknown>;
  getDeviceConditions?(): DeviceConditions | null;
  /** Installs without another question where the phone allows it. */
  installWithSession?(...facts: PackageFacts): Promise<string>;
}

/** Each byte counts in the digest, so the version that the release names needs no look of its own. */
async function verify(uri: string, bytes: number, digest: string): Promise<void> {
  const isRelease =
    (await getFileInfo(uri))?.size === bytes && toHex(await sha256(await readBytes(uri))) === digest;
  if (!isRelease) {
    throw Object.assign(new Error('The package is not the release.'), { code: 'ERR_UPDATE_VERIFICATION' });
  }
}

// The network only answers later or when it changes, and the question is asked at once.
let network: NetworkState | null = null;
const keepNetwork = (state: NetworkState) => {
  network = state;
};

const mayReadPackage = 1;
/** Without it, the app would wait for the installer to be closed. */
const inItsOwnTask = 0x10000000;

const packages: AppPackages = {
  getInstalledAppInfo: () => ({
    playStore: getInstallerPackageNameSync() === 'com.android.vending',
    packageName: Application.applicationId ?? '',
    abis: supportedAbisSync(),
    sdk: androidApiLevel ?? 0,
    versionCode: Number(Application.nativeBuildVersion),
    version: Application.nativeApplicationVersion ?? '',
  }),
  verifyDownloadedApk: verify,
  // The installer itself asks for the permission where it is missing.
  canInstallUpdates: () => true,
  openInstallPermissionSettings: () =>
    startActivityAsync('android.settings.MANAGE_UNKNOWN_APP_SOURCES', {
      data: `package:${Application.applicationId}`,
    }),
  async openInstaller(uri, bytes, digest) {
    await verify(uri, bytes, digest);
    await startActivityAsync('android.intent.action.VIEW', {
      data: await getContentUriAsync(uri),
      type: 'application/vnd.android.package-archive',
      flags: mayReadPackage | inItsOwnTask,
    });
  },
  getDeviceConditions: () =>
    network && {
      unmetered: network.type === NetworkStateType.WIFI || network.type === NetworkStateType.ETHERNET,
      batteryPercent: getBatteryLevelSync() * 100,
      charging: isBatteryChargingSync(),
    },
};

/** Null where an app cannot replace itself. */
export function appPackages(): AppPackages | null {
  getNetworkStateAsync().then(keepNetwork, () => {});
  addNetworkStateListener(keepNetwork);
  return packages;
}
