// The sheet itself runs in Node; only the gestures have no native half there.
import 'react-native-gesture-handler/jestSetup';

export * from '../../src/platform/Sheet';
