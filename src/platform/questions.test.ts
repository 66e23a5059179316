import { Alert, AppState } from 'react-native';
import { setAppCovered } from './appCovered';
import { ask } from './questions';

const alert = jest.spyOn(Alert, 'alert').mockImplementation(() => {});
const settled = () => new Promise((resolve) => setImmediate(resolve));

const answers = [
  { id: 'keep', label: 'Giữ lại', role: 'cancel' as const },
  { id: 'delete', label: 'Xóa', role: 'destructive' as const },
];

/** Presses a button of the newest alert, or dismisses it. */
const press = (label: string | null) => {
  const [, , buttons, options] = alert.mock.lastCall!;
  if (label === null) options?.onDismiss?.();
  else buttons?.find(({ text }) => text === label)?.onPress?.();
  return settled();
};

beforeEach(() => {
  AppState.currentState = 'active';
  alert.mockClear();
});

test('questions come one after another, each with its own answer', async () => {
  const first = ask({ title: 'Xóa ví?', answers });
  const second = ask({ title: 'Xóa hóa đơn?', answers, mustAnswer: true });
  await settled();
  expect(alert).toHaveBeenCalledTimes(1);

  await press('Xóa');
  expect(alert.mock.calls.map(([title, , , options]) => [title, options?.cancelable])).toEqual([
    ['Xóa ví?', true],
    ['Xóa hóa đơn?', false],
  ]);
  await press(null);
  expect([await first, await second]).toEqual(['delete', null]);
});

test('a covered app asks nothing, and what is pressed above the lock screen does not count', async () => {
  const answer = ask({ title: 'Xóa ví?', answers });
  await settled();
  setAppCovered(true);
  await press('Xóa');
  expect(alert).toHaveBeenCalledTimes(1);

  setAppCovered(false);
  await settled();
  expect(alert).toHaveBeenCalledTimes(2);
  await press('Giữ lại');
  expect(await answer).toBe('keep');
});
