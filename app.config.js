// Adds build settings from environment variables to app.json.
const {
  /** The keystore for release builds. Its passwords are only read while Gradle runs, and never stored in a file. */
  TANDRY_KEYSTORE,
  /**
   * The google-services.json file of a Firebase project. It enables the verification of phone numbers and the native
   * Google sign-in. The project must contain the package name, which is app.tandry.trial in builds without a keystore.
   */
  TANDRY_GOOGLE_SERVICES,
} = process.env;

/** Android installs an update only if its version code is higher. Version 1.4.2 becomes 10402. */
function versionCodeOf(version) {
  const [major, minor, patch] = version.split('.').map(Number);
  return major * 10_000 + minor * 100 + patch;
}

module.exports = ({ config }) => ({
  ...config,
  // Builds without a keystore are signed with the template's key, which is public. So they get another package name.
  // Otherwise, anyone could build a package that replaces TanDry and reads its data.
  name: TANDRY_KEYSTORE ? config.name : `${config.name} (thử)`,
  android: {
    ...config.android,
    package: TANDRY_KEYSTORE ? config.android.package : `${config.android.package}.trial`,
    versionCode: versionCodeOf(config.version),
    ...(TANDRY_GOOGLE_SERVICES ? { googleServicesFile: TANDRY_GOOGLE_SERVICES } : {}),
  },
  plugins: [
    ...config.plugins,
    ...(TANDRY_KEYSTORE ? ['./plugins/withReleaseSigning'] : []),
    ...(TANDRY_GOOGLE_SERVICES ? ['@react-native-firebase/app'] : []),
  ],
});
