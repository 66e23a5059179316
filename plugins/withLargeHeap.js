const { withAndroidManifest } = require('expo/config-plugins');

/** Requests more memory from Android, because the app reads whole backups and update files into memory. */
module.exports = function withLargeHeap(config) {
  return withAndroidManifest(config, (mod) => {
    const [application] = mod.modResults.manifest.application;
    application.$['android:largeHeap'] = 'true';
    return mod;
  });
};
