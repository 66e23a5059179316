const { withAndroidManifest } = require('expo/config-plugins');

/** A large backup and the package of a new version are read whole: more than Android gives an app by itself. */
module.exports = function withLargeHeap(config) {
  return withAndroidManifest(config, (mod) => {
    const [application] = mod.modResults.manifest.application;
    application.$['android:largeHeap'] = 'true';
    return mod;
  });
};
