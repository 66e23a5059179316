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

export interface InstalledAppInfo {
  playStore: boolean;
  packageName: string;
  abis: string[];
  /** Android's version as an API level, for example 34 for Android 14. */
  sdk: number;
  versionCode: number;
  version: string;
}

export interface DeviceConditions {
  /** True if the network connection has no data limit, for example Wi-Fi. */
  unmetered: boolean;
  batteryPercent: number;
  charging: boolean;
}

export type ApkDetails = [uri: string, bytes: number, sha256: string, versionCode: number, version: string];

/** Installs downloaded updates of the app. */
export interface AppInstaller {
  getInstalledAppInfo(): InstalledAppInfo;
  /** Checks the downloaded file. Rejects if it isn't the expected app version. */
  verifyDownloadedApk(...details: ApkDetails): Promise<unknown>;
  canInstallUpdates(): boolean;
  openInstallPermissionSettings(): Promise<unknown>;
  openInstaller(...details: ApkDetails): Promise<unknown>;
  getDeviceConditions?(): DeviceConditions | null;
  /** Installs the update without asking the user, if Android allows it. */
  installWithSession?(...details: ApkDetails): Promise<string>;
}

/** Throws if the size or the hash of the file isn't as expected. */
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

// The latest known state of the network connection.
let networkState: NetworkState | null = null;
const saveNetworkState = (state: NetworkState) => {
  networkState = state;
};

const grantReadPermissionFlag = 1;
/** Opens Android's installer as a separate app. */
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
  // Always true, because Android's installer asks the user for the permission if necessary.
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

/** Returns null on platforms where the app can't install updates, such as browsers. */
export function getAppInstaller(): AppInstaller | null {
  getNetworkStateAsync().then(saveNetworkState, () => {});
  addNetworkStateListener(saveNetworkState);
  return androidInstaller;
}
