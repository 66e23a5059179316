// Generates the Android project in a temporary folder and checks its settings.
import { cpSync, mkdirSync, readFileSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { expoEnvironment, getToolPath, makeFolder, root, run } from './environment.mjs';

const copiedPaths = [
  'app.json',
  'app.config.js',
  'react-native.config.js',
  'package.json',
  'assets',
  'plugins',
  'modules',
];

const manifestFile = 'app/src/main/AndroidManifest.xml';
const gradleFile = 'app/build.gradle';
/** Each rule has a name, a file, and a pattern that the file must contain. */
const commonRules = [
  ['the camera permission', manifestFile, /"android.permission.CAMERA"\/>/],
  ['the permission to show notifications', manifestFile, /"android.permission.POST_NOTIFICATIONS"\/>/],
  ['the permission to install app updates', manifestFile, /"android.permission.REQUEST_INSTALL_PACKAGES"\/>/],
  [
    'the removal of the permission to record sound',
    manifestFile,
    /"android.permission.RECORD_AUDIO" tools:node="remove"/,
  ],
  ['the exclusion from cloud backups', manifestFile, /android:allowBackup="false"/],
  [
    'the exclusion from transfers to another phone',
    manifestFile,
    /android:dataExtractionRules="@xml\/data_extraction_rules"/,
  ],
  ['the large heap, which large backups need', manifestFile, /android:largeHeap="true"/],
  ['a version code that grows with the version', gradleFile, /versionCode [1-9]\d{2,}\b/],
];
const releaseBuildRules = [
  ['the application id app.tandry', gradleFile, /applicationId 'app\.tandry'\n/],
  ['the release key as signature', gradleFile, /release \{[^}]*signingConfig signingConfigs\.release/],
];
const trialBuildRules = [
  [
    'the application id app.tandry.trial, since anyone can sign this build',
    gradleFile,
    /applicationId 'app\.tandry\.trial'\n/,
  ],
  ['the public debug key as signature', gradleFile, /release \{[^}]*signingConfig signingConfigs\.debug/],
];

async function checkProject(name, settings, rules) {
  const folder = makeFolder(name);
  rmSync(folder, { recursive: true });
  mkdirSync(folder);
  for (const path of copiedPaths) cpSync(join(root, path), join(folder, path), { recursive: true });
  symlinkSync(join(root, 'node_modules'), join(folder, 'node_modules'));
  const prebuildResult = await run(
    getToolPath('expo'),
    ['prebuild', '--platform', 'android', '--no-install'],
    {
      quiet: true,
      env: { ...expoEnvironment, TANDRY_KEYSTORE: '', TANDRY_GOOGLE_SERVICES: '', ...settings },
      cwd: folder,
    },
  );
  if (prebuildResult.code !== 0) return prebuildResult;
  const missingRules = rules.filter(
    ([, file, pattern]) => !pattern.test(readFileSync(join(folder, 'android', file), 'utf8')),
  );
  return {
    code: missingRules.length,
    output: missingRules.map(([rule]) => `The Android project (${name}) is missing ${rule}.`).join('\n'),
  };
}

export async function checkAndroidProject() {
  const results = await Promise.all([
    checkProject('android-trial', {}, [...commonRules, ...trialBuildRules]),
    checkProject('android-release', { TANDRY_KEYSTORE: 'tandry.jks' }, [
      ...commonRules,
      ...releaseBuildRules,
    ]),
  ]);
  return results.find(({ code }) => code !== 0) ?? results[0];
}
