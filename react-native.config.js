// By default, all installed packages are linked into every Android build. These are linked only if the build has a
// Firebase project.
const hasFirebase = Boolean(process.env.TANDRY_GOOGLE_SERVICES);
const notLinked = { platforms: { android: null } };
const firebasePackages = [
  '@react-native-firebase/app',
  '@react-native-firebase/auth',
  '@react-native-google-signin/google-signin',
];

module.exports = {
  dependencies: hasFirebase ? {} : Object.fromEntries(firebasePackages.map((name) => [name, notLinked])),
};
