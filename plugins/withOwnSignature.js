const { withAppBuildGradle } = require('expo/config-plugins');

const own = `
        release {
            storeFile file(System.getenv('TANDRY_KEYSTORE'))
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
