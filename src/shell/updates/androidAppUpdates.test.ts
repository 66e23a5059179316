import { cacheFolder, listFolder, writeText } from '@/src/platform/files';
import { aManifest, fakeUpdateModule, fakeUpdateServer } from '@/testing/fakeUpdates';
import { wipePhone } from '@/testing/testPhone';
import { androidAppUpdates } from './androidAppUpdates';
import { resolveAppUpdate } from './release';

const availableUpdate = resolveAppUpdate(aManifest(), fakeUpdateModule.installed);
if (availableUpdate.kind !== 'available') throw new Error('The phone should take this package.');
const { release } = availableUpdate;

const folder = `${cacheFolder}tandry-updates/`;
const file = `tandry-update-${release.sha256}.apk`;
const files = async () => (await listFolder(folder)).map(({ name }) => name).sort();
const download = (onProgress = (_: number) => {}) =>
  androidAppUpdates.download(release, new AbortController().signal, onProgress);
const downloads = () =>
  fakeUpdateServer.requestedPaths.filter((path) => path.startsWith('/downloads/')).length;
const { package: newPackage } = fakeUpdateServer;

let fetchSpy: jest.SpyInstance;
beforeEach(() => {
  wipePhone();
  fetchSpy = jest.spyOn(globalThis, 'fetch').mockImplementation(fakeUpdateServer.fetch);
  Object.assign(fakeUpdateServer, { package: newPackage, requestedPaths: [] });
  Object.assign(fakeUpdateModule, { session: 'started', installedBy: [] });
});

test('checks for updates without sending a password or token', async () => {
  expect(await androidAppUpdates.check()).toEqual(availableUpdate);
  expect(fetchSpy).toHaveBeenCalledWith(
    'https://tandry.app/release.json',
    expect.objectContaining({ credentials: 'omit', redirect: 'error' }),
  );
  const { headers } = fetchSpy.mock.lastCall[1];
  expect(Object.fromEntries(headers)).toEqual({ accept: 'application/json', 'cache-control': 'no-cache' });
  fakeUpdateServer.manifest = aManifest({ padding: 'x'.repeat(32_768) });
  await expect(androidAppUpdates.check()).rejects.toThrow('longer than 32768');

  const { installed } = fakeUpdateModule;
  fakeUpdateModule.installed = { ...installed, playStore: true };
  expect(await androidAppUpdates.check()).toEqual({ kind: 'play-store' });
  fakeUpdateModule.installed = installed;
  expect(fetchSpy).toHaveBeenCalledTimes(2);
});

test('downloads an update again only if the downloaded file is damaged', async () => {
  const older = `tandry-update-${'0'.repeat(64)}.apk`;
  await writeText(folder + older, 'TanDry 1.4.0');
  await writeText(`${folder}notes.txt`, 'Not a package.');
  const progress: number[] = [];
  const [first, second] = await Promise.allSettled([
    download((percent) => progress.push(percent)),
    download(),
  ]);
  expect(first).toEqual({ status: 'fulfilled', value: folder + file });
  expect(second).toMatchObject({ reason: new Error('Download unavailable') });
  expect(await files()).toEqual(['notes.txt', file]);
  expect(Math.max(...progress)).toBe(99);

  await download();
  expect(downloads()).toBe(1);
  await writeText(folder + file, 'damaged');
  await download();
  expect(downloads()).toBe(2);
});

test.each([
  ['has different content', new TextEncoder().encode('TanDry 1.4.9'), 'another package'],
  ['is larger than announced', new TextEncoder().encode('TanDry 1.5.0 and more'), ''],
  ['is an error page', new Response('Not here', { status: 404 }), 'Package unavailable'],
  ['fails', new Error('offline'), 'offline'],
])('deletes the downloaded file if the download %s', async (_, sent, reason) => {
  fakeUpdateServer.package = sent;
  await expect(download()).rejects.toThrow(reason);
  expect(await files()).toEqual([]);
});

test("uses Android's installer if the app can't install the update itself", async () => {
  const uri = await download();
  const installWith = (session: string | Error) => {
    Object.assign(fakeUpdateModule, { session, installedBy: [] });
    return androidAppUpdates.install(uri, release);
  };
  expect(await installWith('started')).toBe('started');
  expect(await installWith('pending')).toBe('pending-user-action');
  expect(fakeUpdateModule.installedBy).toEqual(['session']);
  const failure = (code: string) => Object.assign(new Error(code), { code });
  expect(await installWith(failure('ERR_SESSION_BUSY'))).toBe('pending-user-action');
  expect(fakeUpdateModule.installedBy).toEqual(['installer']);
  await expect(installWith(failure('ERR_INSTALL_CONFLICT'))).rejects.toThrow('ERR_INSTALL_CONFLICT');
  expect(fakeUpdateModule.installedBy).toEqual([]);
});
