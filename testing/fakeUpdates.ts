import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import type { InstalledAppInfo } from '@/src/platform/appInstaller';
import { device } from './platform/device';

const digestOf = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex');

/** The phone's side of updates: set it before, look into it after. Import it before the app's side. */
export const phoneUpdates = {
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
  /** How the next install session ends. */
  session: 'started' as string | Error,
  /** The ways by which packages were handed over. */
  handedOver: [] as ('session' | 'installer')[],
  settingsOpened: 0,
};

async function verify(uri: string, bytes: number, sha256: string) {
  const file = await readFile(fileURLToPath(uri));
  if (file.length !== bytes || digestOf(file) !== sha256) throw new Error('This is another package.');
}

device.modules.set('app-packages', {
  getInstalledAppInfo: () => phoneUpdates.installed,
  verifyDownloadedApk: verify,
  canInstallUpdates: () => phoneUpdates.mayInstall,
  async openInstallPermissionSettings() {
    phoneUpdates.settingsOpened += 1;
  },
  async openInstaller(...facts: Parameters<typeof verify>) {
    await verify(...facts);
    phoneUpdates.handedOver.push('installer');
  },
  getDeviceConditions: () => phoneUpdates.conditions,
  async installWithSession(...facts: Parameters<typeof verify>) {
    await verify(...facts);
    if (phoneUpdates.session instanceof Error) throw phoneUpdates.session;
    phoneUpdates.handedOver.push('session');
    return phoneUpdates.session;
  },
});

const newPackage = new TextEncoder().encode('TanDry 1.5.0');

export const aManifest = (fields: object = {}) => ({
  version: '1.5.0',
  versionCode: 60,
  bytes: newPackage.length,
  minSdk: 26,
  packageName: 'app.tandry',
  abi: 'arm64-v8a',
  sha256: digestOf(newPackage),
  filename: 'tandry-1.5.0.apk',
  publishedAt: '2026-03-01',
  ...fields,
});

/** The web site and the server, in place of `fetch`. A Response is an error page, an Error stands for no answer. */
export const updateSite = {
  manifest: aManifest() as object | Error,
  package: newPackage as Uint8Array<ArrayBuffer> | Response | Error,
  minSupported: null as number | null,
  /** The paths that were asked for. */
  asked: [] as string[],

  async fetch(address: unknown): Promise<Response> {
    const { pathname } = new URL(String(address));
    updateSite.asked.push(pathname);
    const answer = pathname.startsWith('/downloads/') ? updateSite.package : updateSite.manifest;
    if (answer instanceof Error) throw answer;
    if (answer instanceof Response) return answer;
    if (answer instanceof Uint8Array) return new Response(answer as BodyInit);
    if (pathname === '/release.json') return Response.json(answer);
    return Response.json({ latestVersionCode: null, minSupportedVersionCode: updateSite.minSupported });
  },
};
