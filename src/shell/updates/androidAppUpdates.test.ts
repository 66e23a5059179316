import { cacheFolder, listFolder, writeText } from '@/src/platform/files';
import { aManifest, phoneUpdates, updateSite } from '@/testing/fakeUpdates';
import { wipePhone } from '@/testing/testPhone';
import { androidAppUpdates } from './androidAppUpdates';
import { resolveAppUpdate } from './release';

const found = resolveAppUpdate(aManifest(), phoneUpdates.installed);
if (found.kind !== 'available') throw new Error('The phone should take this package.');
const { release } = found;

const folder = `${cacheFolder}tandry-updates/`;
const file = `tandry-update-${release.sha256}.apk`;
const files = async () => (await listFolder(folder)).map(({ name }) => name).sort();
const download = (onProgress = (_: number) => {}) =>
  androidAppUpdates.download(release, new AbortController().signal, onProgress);
const downloads = () => updateSite.asked.filter((path) => path.startsWith('/downloads/')).length;
const { package: newPackage } = updateSite;

let fetched: jest.SpyInstance;
beforeEach(() => {
  wipePhone();
  fetched = jest.spyOn(globalThis, 'fetch').mockImplementation(updateSite.fetch);
  Object.assign(updateSite, { package: newPackage, asked: [] });
  Object.assign(phoneUpdates, { session: 'started', handedOver: [] });
});

test('the manifest is fetched afresh, without credentials or redirects, and never for a store installation', async () => {
  expect(await androidAppUpdates.check()).toEqual(found);
  expect(fetched).toHaveBeenCalledWith(
    'https://tandry.app/release.json',
    expect.objectContaining({ credentials: 'omit', redirect: 'error' }),
  );
  const { headers } = fetched.mock.lastCall[1];
  expect(Object.fromEntries(headers)).toEqual({ accept: 'application/json', 'cache-control': 'no-cache' });
  updateSite.manifest = aManifest({ padding: 'x'.repeat(32_768) });
  await expect(androidAppUpdates.check()).rejects.toThrow('longer than 32768');

  const { installed } = phoneUpdates;
  phoneUpdates.installed = { ...installed, playStore: true };
  expect(await androidAppUpdates.check()).toEqual({ kind: 'play-store' });
  phoneUpdates.installed = installed;
  expect(fetched).toHaveBeenCalledTimes(2);
});

test('a package is offered once it is checked, and fetched once', async () => {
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
  ['is another one', new TextEncoder().encode('TanDry 1.4.9'), 'another package'],
  ['is longer than announced', new TextEncoder().encode('TanDry 1.5.0 and more'), ''],
  ['is an error page', new Response('Not here', { status: 404 }), 'Package unavailable'],
  ['never arrives', new Error('offline'), 'offline'],
])('a package that %s leaves nothing behind', async (_, sent, reason) => {
  updateSite.package = sent;
  await expect(download()).rejects.toThrow(reason);
  expect(await files()).toEqual([]);
});

test('a package goes through a session, or to the installer where a session cannot help', async () => {
  const uri = await download();
  const installed = (session: string | Error) => {
    Object.assign(phoneUpdates, { session, handedOver: [] });
    return androidAppUpdates.install(uri, release);
  };
  expect(await installed('started')).toBe('started');
  expect(await installed('pending')).toBe('pending-user-action');
  expect(phoneUpdates.handedOver).toEqual(['session']);
  const failure = (code: string) => Object.assign(new Error(code), { code });
  expect(await installed(failure('ERR_SESSION_BUSY'))).toBe('pending-user-action');
  expect(phoneUpdates.handedOver).toEqual(['installer']);
  await expect(installed(failure('ERR_INSTALL_CONFLICT'))).rejects.toThrow('ERR_INSTALL_CONFLICT');
  expect(phoneUpdates.handedOver).toEqual([]);
});
