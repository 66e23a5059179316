/*
 * Tests the keyboard hooks by emitting `keyboardDidShow` on `DeviceEventEmitter`, with fake views
 * that answer measurements at once. Two pages are mounted together to check that only the one
 * whose field got the focus scrolls.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { useRef } from 'react';
import { DeviceEventEmitter, Text, TextInput } from 'react-native';
import { renderScreen } from '@/testing/renderScreen';
import { KeyboardScrollContext, useKeyboardAvoidingScroll, useKeyboardHeight } from './keyboard';
import { TandryTextInput } from './TandryTextInput';

const aViewAt = (top: number, height: number) => ({
  measureInWindow: (callback: (x: number, y: number, width: number, height: number) => void) =>
    callback(0, top, 400, height),
});

function Page({ label, scrollTo }: { label: string; scrollTo: jest.Mock }) {
  const scrollView = useRef({ ...aViewAt(0, 800), scrollTo });
  useKeyboardAvoidingScroll(scrollView);
  return (
    <KeyboardScrollContext value={scrollView}>
      <TandryTextInput accessibilityLabel={label} />
    </KeyboardScrollContext>
  );
}

const raiseKeyboard = (endCoordinates: { screenY?: number; height?: number }) =>
  act(async () => {
    DeviceEventEmitter.emit('keyboardDidShow', { endCoordinates });
    // Runs the hook's 60 ms timeout. The timers are fake, so without this step `scrollTo` would
    // not be called.
    jest.advanceTimersByTime(60);
  });

beforeEach(() => jest.useFakeTimers({ doNotFake: ['queueMicrotask', 'setImmediate', 'nextTick'] }));
afterEach(() => {
  jest.useRealTimers();
  jest.restoreAllMocks();
});

test('scrolls the page when the keyboard opens', async () => {
  const scrollBackground = jest.fn();
  const scrollForeground = jest.fn();
  await renderScreen(
    <>
      <Page label="Tìm" scrollTo={scrollBackground} />
      <Page label="Ghi chú" scrollTo={scrollForeground} />
    </>,
  );
  const field = aViewAt(540, 40) as ReturnType<typeof TextInput.State.currentlyFocusedInput>;
  jest.spyOn(TextInput.State, 'currentlyFocusedInput').mockReturnValue(field);
  await fireEvent(screen.getByLabelText('Ghi chú'), 'focus');
  await raiseKeyboard({ screenY: 500 });
  // The field ends at 540 + 40 = 580. With the margin of 24 it needs 604, which is 104 below the
  // keyboard's top edge at 500; the scroll offset is still 0.
  expect(scrollForeground).toHaveBeenCalledWith({ y: 104, animated: true });
  expect(scrollBackground).not.toHaveBeenCalled();
});

const KeyboardHeight = () => <Text>{useKeyboardHeight()}</Text>;

test('the keyboard height includes the phone’s navigation bar', async () => {
  await renderScreen(<KeyboardHeight />);
  screen.getByText('0');
  await raiseKeyboard({ height: 300 });
  // 300 from the event plus 24 for the bottom inset. While the keyboard is closed, the inset isn't
  // added.
  screen.getByText('324');
});
