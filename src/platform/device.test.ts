import { BackHandler, DeviceEventEmitter } from 'react-native';
import { setAppCovered } from './appCovered';
import { onBackButton } from './device';

test('behind a veil nobody hears of the back button, however late they came: the press leaves the app', () => {
  const exit = jest.spyOn(BackHandler, 'exitApp').mockImplementation(() => {});
  const [router, form, lateForm] = [jest.fn(() => true), jest.fn(() => true), jest.fn(() => true)];
  const press = () => DeviceEventEmitter.emit('hardwareBackPress');
  // The router asks the phone itself.
  BackHandler.addEventListener('hardwareBackPress', router);
  onBackButton(form);

  setAppCovered(true);
  onBackButton(lateForm);
  press();
  expect(exit).toHaveBeenCalledTimes(1);
  for (const listener of [router, form, lateForm]) expect(listener).not.toHaveBeenCalled();

  setAppCovered(false);
  press();
  expect(lateForm).toHaveBeenCalledTimes(1);
  expect(exit).toHaveBeenCalledTimes(1);
});
