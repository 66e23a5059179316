/*
 * Checks that the back button exits a covered app without reaching other listeners, and that they
 * get the press again afterwards.
 */
import { BackHandler, DeviceEventEmitter } from 'react-native';
import { setAppCovered } from './appCovered';
import { onBackButton } from './device';

test('the back button closes the app on the lock screen', () => {
  const exit = jest.spyOn(BackHandler, 'exitApp').mockImplementation(() => {});
  const [routerListener, formListener, laterListener] = [
    jest.fn(() => true),
    jest.fn(() => true),
    jest.fn(() => true),
  ];
  const press = () => DeviceEventEmitter.emit('hardwareBackPress');
  // The router subscribes directly to React Native, not through onBackButton().
  BackHandler.addEventListener('hardwareBackPress', routerListener);
  onBackButton(formListener);

  setAppCovered(true);
  // React Native asks the newest listener first. This one is added after the exit listener, so it
  // is asked before it and must let the press through.
  onBackButton(laterListener);
  press();
  expect(exit).toHaveBeenCalledTimes(1);
  for (const listener of [routerListener, formListener, laterListener])
    expect(listener).not.toHaveBeenCalled();

  setAppCovered(false);
  press();
  expect(laterListener).toHaveBeenCalledTimes(1);
  expect(exit).toHaveBeenCalledTimes(1);
});
