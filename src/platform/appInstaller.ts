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

/** Information about the installed app. */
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
  /** The connection has no data limit, for example Wi-Fi. */
  unmetered: boolean;
  batteryPercent: number;
  charging: boolean;
}

export type ApkDetails = [uri: string, bytes: number, sha256: string, versionCode: number, version: string];

/** Installs updates of the app, and reports what they depend on. */
export interface AppInstaller {
  getInstalledAppInfo(): InstalledAppInfo;
  /** Rejects unless the file is exactly the expected release. */
  verifyDownloadedApk(...details: ApkDetails): Promise<unknown>;
  canInstallUpdates(): boolean;
  openInstallPermissionSettings(): Promise<unknown>;
  openInstaller(...details: ApkDetails): Promise<unknown>;
  getDeviceConditions?(): DeviceConditions | null;
  /** Installs the update without asking the user again, if Android allows it. */
  installWithSession?(...details: ApkDetails): Promise<string>;
}

/** The hash covers the whole file. So the version number in the package isn't checked separately. */
async function verifyApk(uri: string, expectedSize: number, expectedHash: string): Promise<void> {
  const isExpectedFile =
    (await getFileInfo(uri))?.size === expectedSize &&
    toHex(await sha256(await readBytes(uri))) === expectedHash;
  if (!isExpectedFile) {
    throw Object.assign(new Error('The downloaded package does not match the release.'), {
      code: 'ERR_UPDATE_VERIFICATION',
    });
  }
}

// The network state is only available asynchronously, but getDeviceConditions() must return immediately. So the latest
// state is stored here.
let networkState: NetworkState | null = null;
const saveNetworkState = (state: NetworkState) => {
  networkState = state;
};

const grantReadPermissionFlag = 1;
/** Opens the installer in its own task. Otherwise, the app would wait until the installer is closed. */
const newTaskFlag = 0x10000000;

const androidInstaller: AppInstaller = {
  getInstalledAppInfo: () => ({
    playStore: getInstallerPackageNameSync() === 'com.android.vending',
    packageName: Application.applicationId ?? '',
    abis: supportedAbisSync(),
    sdk: androidApiLevel ?? 0,
    versionCode: Number(Application.nativeBuildVersion),
    version: Application.nativeApplicationVersion ?? '',
  }),
  verifyDownloadedApk: verifyApk,
  // Android's installer asks for the permission if it is missing.
  canInstallUpdates: () => true,
  openInstallPermissionSettings: () =>
    startActivityAsync('android.settings.MANAGE_UNKNOWN_APP_SOURCES', {
      data: `package:${Application.applicationId}`,
    }),
  async openInstaller(uri, expectedSize, expectedHash) {
    await verifyApk(uri, expectedSize, expectedHash);
    await startActivityAsync('android.intent.action.VIEW', {
      data: await getContentUriAsync(uri),
      type: 'application/vnd.android.package-archive',
      flags: grantReadPermissionFlag | newTaskFlag,
    });
  },
  getDeviceConditions: () =>
    networkState && {
      unmetered:
        networkState.type === NetworkStateType.WIFI || networkState.type === NetworkStateType.ETHERNET,
      batteryPercent: getBatteryLevelSync() * 100,
      charging: isBatteryChargingSync(),
    },
};

/** Null if the app can't update itself. */
export function getAppInstaller(): AppInstaller | null {
  getNetworkStateAsync().then(saveNetworkState, () => {});
  addNetworkStateListener(saveNetworkState);
  return androidInstaller;
}
