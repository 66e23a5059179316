import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import type { InstalledAppInfo } from '@/src/platform/appInstaller';
import { fakeDevice } from './platform/device';

const getSha256 = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex');

/** Simulates the native module that installs updates. Import this file before the app's modules. */
export const fakeUpdateModule = {
  installed: {
    playStore: false,
    packageName: 'app.tandry',
    abis: ['arm64-v8a', 'armeabi-v7a'],
    sdk: 34,
    versionCode: 40,
    version: '1.4.0',
  } as InstalledAppInfo,
  mayInstall: true,
  conditions: { unmetered: true, batteryPercent: 50, charging: false },
  /** The result of the next installation. An Error means that the installation fails. */
  session: 'started' as string | Error,
  /** How each update was installed. */
  installedBy: [] as ('session' | 'installer')[],
  settingsOpened: 0,
};

async function verifyPackage(uri: string, bytes: number, sha256: string) {
  const file = await readFile(fileURLToPath(uri));
  if (file.length !== bytes || getSha256(file) !== sha256) throw new Error('This is another package.');
}

fakeDevice.modules.set('app-packages', {
  getInstalledAppInfo: () => fakeUpdateModule.installed,
  verifyDownloadedApk: verifyPackage,
  canInstallUpdates: () => fakeUpdateModule.mayInstall,
  async openInstallPermissionSettings() {
    fakeUpdateModule.settingsOpened += 1;
  },
  async openInstaller(...expected: Parameters<typeof verifyPackage>) {
    await verifyPackage(...expected);
    fakeUpdateModule.installedBy.push('installer');
  },
  getDeviceConditions: () => fakeUpdateModule.conditions,
  async installWithSession(...expected: Parameters<typeof verifyPackage>) {
    await verifyPackage(...expected);
    if (fakeUpdateModule.session instanceof Error) throw fakeUpdateModule.session;
    fakeUpdateModule.installedBy.push('session');
    return fakeUpdateModule.session;
  },
});

const newApkBytes = new TextEncoder().encode('TanDry 1.5.0');

export const aManifest = (fields: object = {}) => ({
  version: '1.5.0',
  versionCode: 60,
  bytes: newApkBytes.length,
  minSdk: 26,
  packageName: 'app.tandry',
  abi: 'arm64-v8a',
  sha256: getSha256(newApkBytes),
  filename: 'tandry-1.5.0.apk',
  publishedAt: '2026-03-01',
  ...fields,
});

/** Simulates `fetch` for the website and the server. An Error means that the request fails. */
export const fakeUpdateServer = {
  manifest: aManifest() as object | Error,
  package: newApkBytes as Uint8Array<ArrayBuffer> | Response | Error,
  minSupported: null as number | null,
  /** The paths of all requests, in order. */
  requestedPaths: [] as string[],

  async fetch(address: unknown): Promise<Response> {
    const { pathname } = new URL(String(address));
    fakeUpdateServer.requestedPaths.push(pathname);
    const reply = pathname.startsWith('/downloads/') ? fakeUpdateServer.package : fakeUpdateServer.manifest;
    if (reply instanceof Error) throw reply;
    if (reply instanceof Response) return reply;
    if (reply instanceof Uint8Array) return new Response(reply as BodyInit);
    if (pathname === '/release.json') return Response.json(reply);
    return Response.json({ latestVersionCode: null, minSupportedVersionCode: fakeUpdateServer.minSupported });
  },
};
