/*
 * Connects the native installer module with the release data on the website, for an app that was
 * installed as an APK. A check turns that data into an `AppUpdateCheck`. Its release goes to
 * `download`, and the returned path goes with the same release to `install` or `openInstaller`.
 * The APK is stored under a name made from its hash, so a finished file can be found and reused
 * later. Without the native module, the calls that only ask for information return null or false,
 * while checking and installing throw an error.
 */
import { storeListingUrl } from '@/src/config/webSite';
import {
  type ApkDetails,
  type AppInstaller,
  type DeviceConditions,
  getAppInstaller,
  type InstalledAppInfo,
} from '@/src/platform/appInstaller';
import { cacheFolder, deleteFile, downloadFile, getFileInfo, listFolder } from '@/src/platform/files';
import { request } from '@/src/platform/http';
import { openWebPage } from '@/src/platform/webPages';
import type { PlayStoreClient } from './playStoreUpdates';
import { APP_RELEASE_URL, type AppRelease, type AppUpdateCheck, resolveAppUpdate } from './release';

export type InstallResult = 'started' | 'pending-user-action';

const nativeInstaller = getAppInstaller();

/** After these errors, the phone's own installer would fail too. */
const fatalErrorCodes = [
  'ERR_UPDATE_VERIFICATION',
  'ERR_INSTALL_PERMISSION',
  'ERR_INSTALL_TIMEOUT',
  'ERR_INSTALL_ABORTED',
  'ERR_INSTALL_CONFLICT',
  'ERR_INSTALL_INCOMPATIBLE',
];

const MAX_MANIFEST_LENGTH = 32_768;
const CHECK_TIMEOUT_MS = 15_000;
const DOWNLOAD_TIMEOUT_MS = 600_000;

const apkFolder = `${cacheFolder}tandry-updates/`;
const getApkFileName = ({ sha256 }: AppRelease) => `tandry-update-${sha256}.apk`;
/**
 * This must keep matching the names from `getApkFileName`, because the cleanup in `downloadApk`
 * deletes only files that pass this test.
 */
const isApkFileName = (name: string) => /^tandry-update-[a-f0-9]{64}\.apk$/.test(name);

const getApkDetails = (uri: string, { bytes, sha256, versionCode, version }: AppRelease): ApkDetails => [
  uri,
  bytes,
  sha256,
  versionCode,
  version,
];

/**
 * A missing native module (undefined) and a native call that throws both end as null, so callers
 * have one case to handle.
 */
function getOrNull<T>(read: () => T | undefined): T | null {
  try {
    return read() ?? null;
  } catch {
    return null;
  }
}

function requireNativeModule(): AppInstaller {
  if (!nativeInstaller) throw new Error('Updates unavailable');
  return nativeInstaller;
}

export const getInstalledAppInfo = (): InstalledAppInfo | null =>
  getOrNull(() => nativeInstaller?.getInstalledAppInfo());

/**
 * This is shared by the whole module. It is tested and set without an `await` in between, so two
 * calls can't both start a download.
 */
let isDownloading = false;

/** Finds, downloads and installs updates of the Android app. */
export const androidAppUpdates = {
  async check(): Promise<AppUpdateCheck> {
    const installed = getInstalledAppInfo();
    if (!installed) throw new Error('Updates unavailable');
    // The Play Store case returns before the request, so these installations never load the
    // website's release data here.
    if (installed.playStore) return { kind: 'play-store' };
    const reply = await request(APP_RELEASE_URL, {
      headers: { Accept: 'application/json', 'Cache-Control': 'no-cache' },
      credentials: 'omit',
      redirect: 'error',
      signal: AbortSignal.timeout(CHECK_TIMEOUT_MS),
    });
    if (reply.status < 200 || reply.status >= 300) throw new Error('Release unavailable');
    return resolveAppUpdate(JSON.parse(await reply.text(MAX_MANIFEST_LENGTH)), installed);
  },

  /** Downloads the update, and returns the path of the file. */
  async download(
    release: AppRelease,
    signal: AbortSignal,
    onProgress: (percent: number) => void,
  ): Promise<string> {
    // A signal that is already aborted must be refused here, because the listener added below
    // would never be called for it.
    if (isDownloading || signal.aborted) throw new Error('Download unavailable');
    isDownloading = true;
    // The caller's signal and the time limit of 10 minutes both abort this one controller.
    // `downloadApk` also aborts it when too many bytes arrive.
    const controller = new AbortController();
    const abortDownload = () => controller.abort();
    const timer = setTimeout(abortDownload, DOWNLOAD_TIMEOUT_MS);
    signal.addEventListener('abort', abortDownload);
    try {
      return await downloadApk(release, controller, onProgress);
    } finally {
      // This runs after success, failure and cancellation alike. If the flag stayed true, every
      // later download would be refused.
      clearTimeout(timer);
      signal.removeEventListener('abort', abortDownload);
      isDownloading = false;
    }
  },

  canInstall: (): boolean => getOrNull(() => nativeInstaller?.canInstallUpdates()) ?? false,

  async openSettings(): Promise<void> {
    await requireNativeModule().openInstallPermissionSettings();
  },

  async openInstaller(uri: string, release: AppRelease): Promise<void> {
    await requireNativeModule().openInstaller(...getApkDetails(uri, release));
  },

  async install(uri: string, release: AppRelease): Promise<InstallResult> {
    const installer = requireNativeModule();
    const apkDetails = getApkDetails(uri, release);
    if (installer.installWithSession) {
      try {
        const result = await installer.installWithSession(...apkDetails);
        // Any result other than 'started' is reported as waiting for the user.
        return result === 'started' ? 'started' : 'pending-user-action';
      } catch (error) {
        // Anything can be thrown, so the code is read without assuming an Error. A missing code
        // becomes the text 'undefined', which isn't in the list, so the phone's own installer is
        // tried next.
        const code = (error as { code?: unknown } | null)?.code;
        if (fatalErrorCodes.includes(String(code))) throw error;
      }
    }
    await installer.openInstaller(...apkDetails);
    return 'pending-user-action';
  },

  openStore: (): Promise<void> => openWebPage(storeListingUrl),

  /** This is always null, because this version of the app can't install updates from the Play Store. */
  play: null as PlayStoreClient | null,

  deviceConditions: (): DeviceConditions | null =>
    getOrNull(() => nativeInstaller?.getDeviceConditions?.() ?? undefined),
};

async function downloadApk(
  release: AppRelease,
  controller: AbortController,
  onProgress: (percent: number) => void,
): Promise<string> {
  const apkUri = apkFolder + getApkFileName(release);
  const throwIfAborted = () => {
    if (controller.signal.aborted) throw new Error('Cancelled');
  };
  // The abort test comes after the native call, so a cancellation during verification also counts
  // as a failure.
  const verifyApk = async () => {
    await requireNativeModule().verifyDownloadedApk(...getApkDetails(apkUri, release));
    throwIfAborted();
  };
  try {
    // Removes APKs of other releases, so that old downloads don't pile up. A file that can't be
    // deleted doesn't stop the update.
    for (const { name, uri } of await listFolder(apkFolder)) {
      if (isApkFileName(name) && uri !== apkUri) await deleteFile(uri).catch(() => {});
    }
    // An APK from an earlier download is used again if it still passes verification. Otherwise it
    // is deleted and downloaded from the start.
    if (await getFileInfo(apkUri)) {
      const isApkValid = await verifyApk().then(
        () => true,
        () => false,
      );
      if (isApkValid) return apkUri;
      await deleteFile(apkUri);
    }
    // If the user cancelled while the old file was being verified, that looked like an invalid
    // file above. This stops the new download from starting.
    throwIfAborted();
    const { status } = await downloadFile(release.downloadUrl, apkUri, {
      signal: controller.signal,
      onProgress(received) {
        // More bytes than the release declares means that this is not the expected file, so the
        // download ends early.
        if (received > release.bytes) controller.abort();
        // The value stops at 99 because verification still follows. For a release of 200 bytes, 50
        // received bytes give 25, and 200 give 99 instead of 100.
        onProgress(Math.min(99, (received / release.bytes) * 100));
      },
    });
    if (status < 200 || status >= 300) throw new Error('Package unavailable');
    throwIfAborted();
    await verifyApk();
    return apkUri;
  } catch (error) {
    // No partial or rejected file is kept after an error. A failure to delete it is ignored, so
    // that the caller gets the original error.
    await deleteFile(apkUri).catch(() => {});
    throw error;
  }
}
