import { storeListingUrl } from '@/src/config/webSite';
import {
  type AppPackages,
  appPackages,
  type DeviceConditions,
  type InstalledAppInfo,
  type PackageFacts,
} from '@/src/platform/appInstaller';
import { cacheFolder, deleteFile, downloadFile, getFileInfo, listFolder } from '@/src/platform/files';
import { request } from '@/src/platform/http';
import { openWebPage } from '@/src/platform/webPages';
import type { StoreChannel } from './playStoreUpdates';
import { APP_RELEASE_URL, type AppRelease, type AppUpdateCheck, resolveAppUpdate } from './release';

export type InstallOutcome = 'started' | 'pending-user-action';

const native = appPackages();

/** After one of these, opening the system's installer would end in the same way. */
const fatalCodes = [
  'ERR_UPDATE_VERIFICATION',
  'ERR_INSTALL_PERMISSION',
  'ERR_INSTALL_TIMEOUT',
  'ERR_INSTALL_ABORTED',
  'ERR_INSTALL_CONFLICT',
  'ERR_INSTALL_INCOMPATIBLE',
];

const LONGEST_MANIFEST = 32_768;
const CHECK_PATIENCE_MS = 15_000;
const DOWNLOAD_PATIENCE_MS = 600_000;

const packagesFolder = `${cacheFolder}tandry-updates/`;
const packageName = ({ sha256 }: AppRelease) => `tandry-update-${sha256}.apk`;
const isPackageName = (name: string) => /^tandry-update-[a-f0-9]{64}\.apk$/.test(name);

const factsOf = (uri: string, { bytes, sha256, versionCode, version }: AppRelease): PackageFacts => [
  uri,
  bytes,
  sha256,
  versionCode,
  version,
];

function orNull<T>(read: () => T | undefined): T | null {
  try {
    return read() ?? null;
  } catch {
    return null;
  }
}

function updateModule(): AppPackages {
  if (!native) throw new Error('Updates unavailable');
  return native;
}

export const getInstalledAppInfo = (): InstalledAppInfo | null => orNull(() => native?.getInstalledAppInfo());

let downloading = false;

/** The one door to the release files, the packages on the phone and the installer. */
export const androidAppUpdates = {
  async check(): Promise<AppUpdateCheck> {
    const installed = getInstalledAppInfo();
    if (!installed) throw new Error('Updates unavailable');
    if (installed.playStore) return { kind: 'play-store' };
    const reply = await request(APP_RELEASE_URL, {
      headers: { Accept: 'application/json', 'Cache-Control': 'no-cache' },
      credentials: 'omit',
      redirect: 'error',
      signal: AbortSignal.timeout(CHECK_PATIENCE_MS),
    });
    if (reply.status < 200 || reply.status >= 300) throw new Error('Release unavailable');
    return resolveAppUpdate(JSON.parse(await reply.text(LONGEST_MANIFEST)), installed);
  },

  /** Gives the address of a package that was checked. One download at a time, whoever asks. */
  async download(
    release: AppRelease,
    signal: AbortSignal,
    onProgress: (percent: number) => void,
  ): Promise<string> {
    if (downloading || signal.aborted) throw new Error('Download unavailable');
    downloading = true;
    const own = new AbortController();
    const abort = () => own.abort();
    const timer = setTimeout(abort, DOWNLOAD_PATIENCE_MS);
    signal.addEventListener('abort', abort);
    try {
      return await fetchPackage(release, own, onProgress);
    } finally {
      clearTimeout(timer);
      signal.removeEventListener('abort', abort);
      downloading = false;
    }
  },

  canInstall: (): boolean => orNull(() => native?.canInstallUpdates()) ?? false,

  async openSettings(): Promise<void> {
    await updateModule().openInstallPermissionSettings();
  },

  async openInstaller(uri: string, release: AppRelease): Promise<void> {
    await updateModule().openInstaller(...factsOf(uri, release));
  },

  async install(uri: string, release: AppRelease): Promise<InstallOutcome> {
    const module = updateModule();
    const facts = factsOf(uri, release);
    if (module.installWithSession) {
      try {
        const outcome = await module.installWithSession(...facts);
        return outcome === 'started' ? 'started' : 'pending-user-action';
      } catch (error) {
        const code = (error as { code?: unknown } | null)?.code;
        if (fatalCodes.includes(String(code))) throw error;
      }
    }
    await module.openInstaller(...facts);
    return 'pending-user-action';
  },

  openStore: (): Promise<void> => openWebPage(storeListingUrl),

  /** The store's own way to update. This build has none. */
  play: null as StoreChannel | null,

  deviceConditions: (): DeviceConditions | null => orNull(() => native?.getDeviceConditions?.() ?? undefined),
};

async function fetchPackage(
  release: AppRelease,
  abortion: AbortController,
  onProgress: (percent: number) => void,
): Promise<string> {
  const target = packagesFolder + packageName(release);
  const refuseAborted = () => {
    if (abortion.signal.aborted) throw new Error('Cancelled');
  };
  const verify = async () => {
    await updateModule().verifyDownloadedApk(...factsOf(target, release));
    refuseAborted();
  };
  try {
    for (const { name, uri } of await listFolder(packagesFolder)) {
      if (isPackageName(name) && uri !== target) await deleteFile(uri).catch(() => {});
    }
    if (await getFileInfo(target)) {
      const usable = await verify().then(
        () => true,
        () => false,
      );
      if (usable) return target;
      await deleteFile(target);
    }
    refuseAborted();
    const { status } = await downloadFile(release.downloadUrl, target, {
      signal: abortion.signal,
      onProgress(received) {
        if (received > release.bytes) abortion.abort();
        onProgress(Math.min(99, (received / release.bytes) * 100));
      },
    });
    if (status < 200 || status >= 300) throw new Error('Package unavailable');
    refuseAborted();
    await verify();
    return target;
  } catch (error) {
    await deleteFile(target).catch(() => {});
    throw error;
  }
}
