const { withAndroidManifest } = require('expo/config-plugins');

/**
 * The app reads a large backup or an update package into memory as a whole, which needs more than Android's usual heap
 * limit.
 */
module.exports = function withLargeHeap(config) {
  return withAndroidManifest(config, (mod) => {
    const [application] = mod.modResults.manifest.application;
    application.$['android:largeHeap'] = 'true';
    return mod;
  });
};
