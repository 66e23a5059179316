import { appPackageName, siteOrigin } from '@/src/config/webSite';
import { isDay } from '@/src/ledger/recordChecks';
import type { InstalledAppInfo } from '@/src/platform/appInstaller';

export const APP_RELEASE_ORIGIN = siteOrigin;
export const APP_RELEASE_URL = `${APP_RELEASE_ORIGIN}/release.json`;

/** The only type of processor that TanDry supports. */
const supportedAbi = 'arm64-v8a';
const maxVersionCode = 2_100_000_000;

/** Information about the newest version of the app. */
export interface ReleaseManifest {
  version: string;
  versionCode: number;
  bytes: number;
  /** The oldest Android version that can install this update, as an API level. */
  minSdk: number;
  packageName: string;
  abi: typeof supportedAbi;
  sha256: string;
  filename: string;
  publishedAt: string;
  /** The oldest version of the app that users can still use. */
  minSupportedVersionCode?: unknown;
}

/** An update that can be installed on this phone. */
export interface AppRelease extends Omit<ReleaseManifest, 'minSupportedVersionCode'> {
  downloadUrl: string;
  required: boolean;
}

export type AppUpdateCheck =
  /** The Play Store has installed the app, and also updates it. */
  { kind: 'play-store' } | { kind: 'unsupported' | 'current' } | { kind: 'available'; release: AppRelease };

export const isIntegerWithin = (value: unknown, min: number, max: number): value is number =>
  Number.isSafeInteger(value) && (value as number) >= min && (value as number) <= max;

export const isVersionCode = (value: unknown): value is number => isIntegerWithin(value, 1, maxVersionCode);

const matchesPattern = (value: unknown, pattern: RegExp): value is string =>
  typeof value === 'string' && pattern.test(value);

function isManifest(value: unknown): value is ReleaseManifest {
  if (typeof value !== 'object' || value === null) return false;
  const manifest = value as Partial<Record<keyof ReleaseManifest, unknown>>;
  return (
    matchesPattern(manifest.version, /^\d+\.\d+\.\d+$/) &&
    isVersionCode(manifest.versionCode) &&
    isIntegerWithin(manifest.bytes, 1, 524_288_000) &&
    isIntegerWithin(manifest.minSdk, 24, 100) &&
    manifest.packageName === appPackageName &&
    manifest.abi === supportedAbi &&
    matchesPattern(manifest.sha256, /^[0-9a-f]{64}$/) &&
    matchesPattern(manifest.filename, /^[a-z0-9][a-z0-9.-]*\.apk$/) &&
    !manifest.filename.includes('..') &&
    isDay(manifest.publishedAt)
  );
}

/** Returns whether the user can install this update. Throws an error if `manifest` is invalid. */
export function resolveAppUpdate(manifest: unknown, installed: InstalledAppInfo): AppUpdateCheck {
  if (!isManifest(manifest)) throw new Error('Invalid release metadata');
  const { version, versionCode, bytes, minSdk, packageName, abi, sha256, filename, publishedAt } = manifest;
  if (installed.playStore) return { kind: 'play-store' };
  const isReleaseCompatible =
    installed.packageName === packageName &&
    installed.abis.includes(abi) &&
    installed.sdk >= minSdk &&
    Number.isSafeInteger(installed.versionCode) &&
    installed.versionCode >= 1;
  if (!isReleaseCompatible) return { kind: 'unsupported' };
  if (versionCode <= installed.versionCode) return { kind: 'current' };

  const minVersionCode = manifest.minSupportedVersionCode;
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
      // An update is never required if it would itself be too old.
      required:
        isIntegerWithin(minVersionCode, Number.MIN_SAFE_INTEGER, versionCode) &&
        installed.versionCode < minVersionCode,
    },
  };
}
