import { appPackageName, siteOrigin } from '@/src/config/webSite';
import { isDay } from '@/src/ledger/recordChecks';
import type { InstalledAppInfo } from '@/src/platform/appInstaller';

export const APP_RELEASE_ORIGIN = siteOrigin;
export const APP_RELEASE_URL = `${APP_RELEASE_ORIGIN}/release.json`;

/** The only processors that TanDry builds packages for. */
const builtFor = 'arm64-v8a';
const longestVersionCode = 2_100_000_000;

/** What the web site tells about the newest package. */
export interface ReleaseManifest {
  version: string;
  versionCode: number;
  bytes: number;
  /** The lowest Android API level that it runs on. */
  minSdk: number;
  packageName: string;
  abi: typeof builtFor;
  sha256: string;
  filename: string;
  publishedAt: string;
  /** Installed versions below it must update. */
  minSupportedVersionCode?: unknown;
}

/** An update that this phone can take. */
export interface AppRelease extends Omit<ReleaseManifest, 'minSupportedVersionCode'> {
  downloadUrl: string;
  required: boolean;
}

export type AppUpdateCheck =
  /** The store brings the updates of this installation. */
  { kind: 'play-store' } | { kind: 'unsupported' | 'current' } | { kind: 'available'; release: AppRelease };

export const isWithin = (value: unknown, least: number, most: number): value is number =>
  Number.isSafeInteger(value) && (value as number) >= least && (value as number) <= most;

export const isVersionCode = (value: unknown): value is number => isWithin(value, 1, longestVersionCode);

const matches = (value: unknown, form: RegExp): value is string =>
  typeof value === 'string' && form.test(value);

function isManifest(value: unknown): value is ReleaseManifest {
  if (typeof value !== 'object' || value === null) return false;
  const manifest = value as Partial<Record<keyof ReleaseManifest, unknown>>;
  return (
    matches(manifest.version, /^\d+\.\d+\.\d+$/) &&
    isVersionCode(manifest.versionCode) &&
    isWithin(manifest.bytes, 1, 524_288_000) &&
    isWithin(manifest.minSdk, 24, 100) &&
    manifest.packageName === appPackageName &&
    manifest.abi === builtFor &&
    matches(manifest.sha256, /^[0-9a-f]{64}$/) &&
    matches(manifest.filename, /^[a-z0-9][a-z0-9.-]*\.apk$/) &&
    !manifest.filename.includes('..') &&
    isDay(manifest.publishedAt)
  );
}

/** What the manifest means for the installed app. */
export function resolveAppUpdate(manifest: unknown, installed: InstalledAppInfo): AppUpdateCheck {
  if (!isManifest(manifest)) throw new Error('Invalid release metadata');
  const { version, versionCode, bytes, minSdk, packageName, abi, sha256, filename, publishedAt } = manifest;
  if (installed.playStore) return { kind: 'play-store' };
  const fits =
    installed.packageName === packageName &&
    installed.abis.includes(abi) &&
    installed.sdk >= minSdk &&
    Number.isSafeInteger(installed.versionCode) &&
    installed.versionCode >= 1;
  if (!fits) return { kind: 'unsupported' };
  if (versionCode <= installed.versionCode) return { kind: 'current' };

  const oldest = manifest.minSupportedVersionCode;
  return {
    kind: 'available',
    release: {
      version,
      versionCode,
      bytes,
      minSdk,
      packageName,
      abi,
      sha256,
      filename,
      publishedAt,
      downloadUrl: `${APP_RELEASE_ORIGIN}/downloads/${filename}`,
      // A minimum above what is offered could never be met.
      required: isWithin(oldest, Number.MIN_SAFE_INTEGER, versionCode) && installed.versionCode < oldest,
    },
  };
}
