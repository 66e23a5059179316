/*
 * Tests when askUser shows its alerts, with a fake Alert.alert that only records its calls. The
 * press helper plays the user by running the handlers of the newest recorded alert, and
 * waitForPromises lets pending promise steps finish before the next check.
 */
import { Alert, AppState } from 'react-native';
import { setAppCovered } from './appCovered';
import { askUser } from './questions';

const alert = jest.spyOn(Alert, 'alert').mockImplementation(() => {});
const waitForPromises = () => new Promise((resolve) => setImmediate(resolve));

const answers = [
  { id: 'keep', label: 'Giữ lại', role: 'cancel' as const },
  { id: 'delete', label: 'Xóa', role: 'destructive' as const },
];

/** Presses a button of the newest alert, or dismisses the alert if `label` is null. */
const press = (label: string | null) => {
  const [, , buttons, options] = alert.mock.lastCall!;
  if (label === null) options?.onDismiss?.();
  else buttons?.find(({ text }) => text === label)?.onPress?.();
  return waitForPromises();
};

beforeEach(() => {
  AppState.currentState = 'active';
  alert.mockClear();
});

test('shows only one question at a time', async () => {
  const first = askUser({ title: 'Xóa ví?', answers });
  const second = askUser({ title: 'Xóa hóa đơn?', answers, mustAnswer: true });
  await waitForPromises();
  expect(alert).toHaveBeenCalledTimes(1);

  await press('Xóa');
  expect(alert.mock.calls.map(([title, , , options]) => [title, options?.cancelable])).toEqual([
    ['Xóa ví?', true],
    ['Xóa hóa đơn?', false],
  ]);
  // The fake alert ignores cancelable, so even a question with mustAnswer can be dismissed here,
  // which gives null.
  await press(null);
  expect([await first, await second]).toEqual(['delete', null]);
});

test('asks a question again after the app is unlocked', async () => {
  const answer = askUser({ title: 'Xóa ví?', answers });
  await waitForPromises();
  // The app is covered while the alert is open, so pressing "Xóa" doesn't count, and the question
  // returns only after the cover is gone.
  setAppCovered(true);
  await press('Xóa');
  expect(alert).toHaveBeenCalledTimes(1);

  setAppCovered(false);
  await waitForPromises();
  expect(alert).toHaveBeenCalledTimes(2);
  await press('Giữ lại');
  expect(await answer).toBe('keep');
});
