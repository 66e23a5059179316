// Has Expo write the Android project into a folder of its own, and looks at what was written.
import { cpSync, mkdirSync, readFileSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { expoEnvironment, makeFolder, root, run, tool } from './environment.mjs';

const parts = [
  'app.json',
  'app.config.js',
  'react-native.config.js',
  'package.json',
  'assets',
  'plugins',
  'modules',
];

const manifest = 'app/src/main/AndroidManifest.xml';
const gradle = 'app/build.gradle';
/** What must not get lost between our settings, the plugins and Expo's template. */
const everyBuild = [
  ['asks for the camera', manifest, /"android.permission.CAMERA"\/>/],
  ['may show notifications', manifest, /"android.permission.POST_NOTIFICATIONS"\/>/],
  ['may hand over updates', manifest, /"android.permission.REQUEST_INSTALL_PACKAGES"\/>/],
  ['never records sound', manifest, /"android.permission.RECORD_AUDIO" tools:node="remove"/],
  ['stays out of cloud backups', manifest, /android:allowBackup="false"/],
  [
    'stays out of moves to another phone',
    manifest,
    /android:dataExtractionRules="@xml\/data_extraction_rules"/,
  ],
  ['has room for large backups', manifest, /android:largeHeap="true"/],
  ['has a version code that grows with the version', gradle, /versionCode [1-9]\d{2,}\b/],
];
const forPeople = [
  ['is TanDry itself', gradle, /applicationId 'app\.tandry'\n/],
  ['is signed with its own key', gradle, /release \{[^}]*signingConfig signingConfigs\.release/],
];
const toTry = [
  ['has a name of its own, as anybody can sign it', gradle, /applicationId 'app\.tandry\.trial'\n/],
  ['takes the public key', gradle, /release \{[^}]*signingConfig signingConfigs\.debug/],
];

async function check(name, settings, wanted) {
  const folder = makeFolder(name);
  rmSync(folder, { recursive: true });
  mkdirSync(folder);
  for (const part of parts) cpSync(join(root, part), join(folder, part), { recursive: true });
  symlinkSync(join(root, 'node_modules'), join(folder, 'node_modules'));
  const written = await run(tool('expo'), ['prebuild', '--platform', 'android', '--no-install'], {
    quiet: true,
    env: { ...expoEnvironment, TANDRY_KEYSTORE: '', TANDRY_GOOGLE_SERVICES: '', ...settings },
    cwd: folder,
  });
  if (written.code !== 0) return written;
  const missing = wanted.filter(
    ([, file, pattern]) => !pattern.test(readFileSync(join(folder, 'android', file), 'utf8')),
  );
  return {
    code: missing.length,
    output: missing.map(([what]) => `The Android project (${name}) lacks: ${what}`).join('\n'),
  };
}

export async function checkAndroidProject() {
  const results = await Promise.all([
    check('android-to-try', {}, [...everyBuild, ...toTry]),
    check('android-for-people', { TANDRY_KEYSTORE: 'tandry.jks' }, [...everyBuild, ...forPeople]),
  ]);
  return results.find(({ code }) => code !== 0) ?? results[0];
}
