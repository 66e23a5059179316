// Whatever is installed is linked into every Android build. These join only a build that names a Firebase project.
const withFirebase = Boolean(process.env.TANDRY_GOOGLE_SERVICES);
const leftOut = { platforms: { android: null } };
const optional = [
  '@react-native-firebase/app',
  '@react-native-firebase/auth',
  '@react-native-google-signin/google-signin',
];

module.exports = {
  dependencies: withFirebase ? {} : Object.fromEntries(optional.map((name) => [name, leftOut])),
};
