const { withAppBuildGradle } = require('expo/config-plugins');

// The keystore path is relative to this project's root folder, not to the generated android folder.
const releaseSigningConfig = `
        release {
            storeFile rootDir.toPath().resolveSibling(System.getenv('TANDRY_KEYSTORE')).toFile()
            storePassword System.getenv('TANDRY_KEYSTORE_PASSWORD')
            keyAlias System.getenv('TANDRY_KEY_ALIAS')
            keyPassword System.getenv('TANDRY_KEY_PASSWORD')
        }`;

/** Signs release builds with the keystore from the environment variables, instead of the public debug key. */
module.exports = function withReleaseSigning(config) {
  return withAppBuildGradle(config, (mod) => {
    const [beforeBuildTypes, buildTypes] = mod.modResults.contents.split(/(?=\n {4}buildTypes \{)/);
    const signedBuildTypes = buildTypes?.replace(
      /(release \{[^}]*?signingConfig signingConfigs\.)debug/,
      '$1release',
    );
    if (!beforeBuildTypes.includes('signingConfigs {') || signedBuildTypes === buildTypes) {
      throw new Error(
        'The signing settings were not found in the Android template. It has probably changed.',
      );
    }
    mod.modResults.contents =
      beforeBuildTypes.replace('signingConfigs {', `signingConfigs {${releaseSigningConfig}`) +
      signedBuildTypes;
    return mod;
  });
};
