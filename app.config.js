// What the settings of a build add to app.json.
const {
  /** A keystore of our own; its passwords are read while Gradle runs and stand in no file. */
  TANDRY_KEYSTORE,
  /**
   * The google-services.json of a Firebase project: phone numbers and Google accounts can then be proven. It must know
   * the package, which is app.tandry.trial in a build without a keystore.
   */
  TANDRY_GOOGLE_SERVICES,
} = process.env;

/** Android takes only a package with a higher number for newer: 1.4.2 is 10402. */
function versionCodeOf(version) {
  const [major, minor, patch] = version.split('.').map(Number);
  return major * 10_000 + minor * 100 + patch;
}

module.exports = ({ config }) => ({
  ...config,
  // Anybody can sign with the template's key. Such a package must not install over TanDry and read its data.
  name: TANDRY_KEYSTORE ? config.name : `${config.name} (thử)`,
  android: {
    ...config.android,
    package: TANDRY_KEYSTORE ? config.android.package : `${config.android.package}.trial`,
    versionCode: versionCodeOf(config.version),
    ...(TANDRY_GOOGLE_SERVICES ? { googleServicesFile: TANDRY_GOOGLE_SERVICES } : {}),
  },
  plugins: [
    ...config.plugins,
    ...(TANDRY_KEYSTORE ? ['./plugins/withOwnSignature'] : []),
    ...(TANDRY_GOOGLE_SERVICES ? ['@react-native-firebase/app'] : []),
  ],
});
