// Lets Expo generate the Android project in a temporary folder, and checks the result.
import { cpSync, mkdirSync, readFileSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { expoEnvironment, makeFolder, root, run, tool } from './environment.mjs';

const copiedPaths = [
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
/** Each rule: its name for the error message, the file, and a pattern that the file must contain. */
const commonRules = [
  ['the camera permission', manifest, /"android.permission.CAMERA"\/>/],
  ['the permission to show notifications', manifest, /"android.permission.POST_NOTIFICATIONS"\/>/],
  ['the permission to install app updates', manifest, /"android.permission.REQUEST_INSTALL_PACKAGES"\/>/],
  [
    'the removal of the permission to record sound',
    manifest,
    /"android.permission.RECORD_AUDIO" tools:node="remove"/,
  ],
  ['the exclusion from cloud backups', manifest, /android:allowBackup="false"/],
  [
    'the exclusion from transfers to another phone',
    manifest,
    /android:dataExtractionRules="@xml\/data_extraction_rules"/,
  ],
  ['the large heap, which large backups need', manifest, /android:largeHeap="true"/],
  ['a version code that grows with the version', gradle, /versionCode [1-9]\d{2,}\b/],
];
const publishedRules = [
  ['the application id app.tandry', gradle, /applicationId 'app\.tandry'\n/],
  ['the release key as signature', gradle, /release \{[^}]*signingConfig signingConfigs\.release/],
];
const trialRules = [
  [
    'the application id app.tandry.trial, since anyone can sign this build',
    gradle,
    /applicationId 'app\.tandry\.trial'\n/,
  ],
  ['the public debug key as signature', gradle, /release \{[^}]*signingConfig signingConfigs\.debug/],
];

async function check(name, settings, rules) {
  const folder = makeFolder(name);
  rmSync(folder, { recursive: true });
  mkdirSync(folder);
  for (const path of copiedPaths) cpSync(join(root, path), join(folder, path), { recursive: true });
  symlinkSync(join(root, 'node_modules'), join(folder, 'node_modules'));
  const prebuild = await run(tool('expo'), ['prebuild', '--platform', 'android', '--no-install'], {
    quiet: true,
    env: { ...expoEnvironment, TANDRY_KEYSTORE: '', TANDRY_GOOGLE_SERVICES: '', ...settings },
    cwd: folder,
  });
  if (prebuild.code !== 0) return prebuild;
  const missing = rules.filter(
    ([, file, pattern]) => !pattern.test(readFileSync(join(folder, 'android', file), 'utf8')),
  );
  return {
    code: missing.length,
    output: missing.map(([rule]) => `The Android project (${name}) is missing ${rule}.`).join('\n'),
  };
}

export async function checkAndroidProject() {
  const results = await Promise.all([
    check('android-trial', {}, [...commonRules, ...trialRules]),
    check('android-release', { TANDRY_KEYSTORE: 'tandry.jks' }, [...commonRules, ...publishedRules]),
  ]);
  return results.find(({ code }) => code !== 0) ?? results[0];
}
