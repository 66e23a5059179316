/*
 * Checks the rules for release data from the website and for the policy from the server. The
 * tables start from a valid manifest or installation and change a field or two, so each row shows
 * which rule decides the result. The policy requests use a fake fetcher, so no network is needed.
 */
import { aManifest, fakeUpdateModule } from '@/testing/fakeUpdates';
import { resolveAppUpdate } from './release';
import { fetchReleasePolicy, parseReleasePolicy } from './releasePolicy';

const { installed } = fakeUpdateModule;

// Several rows lie just outside a limit: 524,288,001 bytes is one more than allowed, and API
// levels 23 and 101 surround the range from 24 to 100. The day 2026-02-30 has the right form but
// doesn't exist.
test.each([
  { versionCode: 2_100_000_001 },
  { version: '1.5' },
  { bytes: 0 },
  { bytes: 524_288_001 },
  { minSdk: 23 },
  { minSdk: 101 },
  { packageName: 'app.other' },
  { abi: 'x86_64' },
  { sha256: aManifest().sha256.toUpperCase() },
  { filename: 'Tandry.apk' },
  { filename: '-tandry.apk' },
  { filename: 'tandry..apk' },
  { filename: '../tandry.apk' },
  { filename: 'tandry.APK' },
  { publishedAt: '2026-3-01' },
  { publishedAt: '2026-02-30' },
  { publishedAt: '2026-13-01' },
  { versionCode: '60' },
])('rejects an update with invalid data: %j', (fields) => {
  // With `playStore` set, a valid manifest would return early. The error therefore proves that the
  // data is checked first.
  const broken = () => resolveAppUpdate(aManifest(fields), { ...installed, playStore: true });
  expect(broken).toThrow('Invalid release metadata');
});

// The first row shows that the Play Store takes priority over a wrong package name. The manifest
// has version code 60, so 60 is current and 59 can be updated.
test.each([
  [{ playStore: true, packageName: 'app.other' }, 'play-store'],
  [{ packageName: 'app.other' }, 'unsupported'],
  [{ abis: ['x86_64'] }, 'unsupported'],
  [{ sdk: 25 }, 'unsupported'],
  [{ versionCode: 0 }, 'unsupported'],
  [{ versionCode: 60 }, 'current'],
  [{ versionCode: 59 }, 'available'],
])('for an installed app with %j, the update status is "%s"', (fields, kind) => {
  expect(resolveAppUpdate(aManifest(), { ...installed, ...fields }).kind).toBe(kind);
});

// A minimum of 70 is above the update's own code 60, so installing it wouldn't help and it isn't
// required. The text '50' is not a number and is ignored, but the update is still offered.
test.each([
  [50, 40, true],
  [50, 50, false],
  [70, 40, false],
  ['50', 40, false],
])('with the minimum version %s, version %s must be updated: %s', (oldest, versionCode, required) => {
  const manifest = aManifest({ minSupportedVersionCode: oldest });
  expect(resolveAppUpdate(manifest, { ...installed, versionCode })).toMatchObject({
    release: { required, downloadUrl: 'https://tandry.app/downloads/tandry-1.5.0.apk' },
  });
});

test('rejects incomplete rules for required updates', () => {
  const both = { latestVersionCode: 60, minSupportedVersionCode: null };
  expect(parseReleasePolicy(both, 'apk')).toEqual({ channel: 'apk', ...both });
  expect(parseReleasePolicy({ ...both, channel: 'apk' }, 'apk')).not.toBeNull();
  // A code that is missing differs from one that is null: only null is accepted as "no value". The
  // channel may be missing, but must not differ.
  for (const value of [
    null,
    [],
    { ...both, channel: 'play' },
    { minSupportedVersionCode: 50 },
    { ...both, latestVersionCode: 0 },
  ]) {
    expect(parseReleasePolicy(value, 'apk')).toBeNull();
  }
});

test('loads the rules for required updates without sending a password or token', async () => {
  const policy = JSON.stringify({ latestVersionCode: null, minSupportedVersionCode: 50 });
  const fetchWith = (status: number, text: string) => {
    const fetcher = jest.fn(async () => ({
      status,
      headers: new Headers(),
      bytes: async () => new Uint8Array(),
      // The default limit of 0 makes the request fail if the caller forgets to pass one.
      async text(limit = 0) {
        if (text.length > limit) throw new Error('too long');
        return text;
      },
    }));
    // The two slashes at the end of the address must not appear in the requested one.
    return { fetcher, policy: fetchReleasePolicy('https://api.test//', 'apk', 40, fetcher) };
  };
  // Spaces after JSON are ignored, so this reply has exactly the longest permitted length. One
  // more character below gives null.
  const asked = fetchWith(200, policy.padEnd(8192));
  expect(await asked.policy).toMatchObject({ minSupportedVersionCode: 50 });
  expect(asked.fetcher).toHaveBeenCalledWith(
    'https://api.test/v1/releases/policy?channel=apk&versionCode=40',
    expect.objectContaining({ credentials: 'omit', headers: { Accept: 'application/json' } }),
  );
  expect(await fetchWith(200, policy.padEnd(8193)).policy).toBeNull();
  expect(await fetchWith(500, policy).policy).toBeNull();
  expect(await fetchWith(200, '<html>').policy).toBeNull();
  // Version code 0 is refused before anything is sent.
  const never = jest.fn();
  expect(await fetchReleasePolicy('https://api.test', 'apk', 0, never)).toBeNull();
  expect(never).not.toHaveBeenCalled();
});
