const { withAppBuildGradle } = require('expo/config-plugins');

// The path starts at our own project: what lies in the Android project is gone with the next one that Expo writes.
const own = `
        release {
            storeFile rootDir.toPath().resolveSibling(System.getenv('TANDRY_KEYSTORE')).toFile()
            storePassword System.getenv('TANDRY_KEYSTORE_PASSWORD')
            keyAlias System.getenv('TANDRY_KEY_ALIAS')
            keyPassword System.getenv('TANDRY_KEY_PASSWORD')
        }`;

/** Signs release builds with the key that the build's settings name, in place of the template's public one. */
module.exports = function withOwnSignature(config) {
  return withAppBuildGradle(config, (mod) => {
    const [start, builds] = mod.modResults.contents.split(/(?=\n {4}buildTypes \{)/);
    const releases = builds?.replace(/(release \{[^}]*?signingConfig signingConfigs\.)debug/, '$1release');
    if (!start.includes('signingConfigs {') || releases === builds) {
      throw new Error('The Android template signs its releases in another way now.');
    }
    mod.modResults.contents = start.replace('signingConfigs {', `signingConfigs {${own}`) + releases;
    return mod;
  });
};
