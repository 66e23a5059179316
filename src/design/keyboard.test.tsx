import { act, fireEvent, screen } from '@testing-library/react-native';
import { useRef } from 'react';
import { DeviceEventEmitter, Text, TextInput } from 'react-native';
import { renderScreen } from '@/testing/renderScreen';
import { FieldScroll, useKeyboardAvoidingScroll, useKeyboardHeight } from './keyboard';
import { TandryTextInput } from './TandryTextInput';

const frame = (top: number, height: number) => ({
  measureInWindow: (tell: (x: number, y: number, width: number, height: number) => void) =>
    tell(0, top, 400, height),
});

function Page({ label, scrollTo }: { label: string; scrollTo: jest.Mock }) {
  const scrollView = useRef({ ...frame(0, 800), scrollTo });
  useKeyboardAvoidingScroll(scrollView);
  return (
    <FieldScroll value={scrollView}>
      <TandryTextInput accessibilityLabel={label} />
    </FieldScroll>
  );
}

const raiseKeyboard = (endCoordinates: { screenY?: number; height?: number }) =>
  act(async () => {
    DeviceEventEmitter.emit('keyboardDidShow', { endCoordinates });
    jest.advanceTimersByTime(60);
  });

beforeEach(() => jest.useFakeTimers({ doNotFake: ['queueMicrotask', 'setImmediate', 'nextTick'] }));
afterEach(() => {
  jest.useRealTimers();
  jest.restoreAllMocks();
});

test('the keyboard moves the page that is typed on, not the one beneath it', async () => {
  const beneath = jest.fn();
  const inFront = jest.fn();
  await renderScreen(
    <>
      <Page label="Tìm" scrollTo={beneath} />
      <Page label="Ghi chú" scrollTo={inFront} />
    </>,
  );
  const field = frame(540, 40) as ReturnType<typeof TextInput.State.currentlyFocusedInput>;
  jest.spyOn(TextInput.State, 'currentlyFocusedInput').mockReturnValue(field);
  await fireEvent(screen.getByLabelText('Ghi chú'), 'focus');
  await raiseKeyboard({ screenY: 500 });
  expect(inFront).toHaveBeenCalledWith({ y: 104, animated: true });
  expect(beneath).not.toHaveBeenCalled();
});

const Covered = () => <Text>{useKeyboardHeight()}</Text>;

test('a sheet is lifted over the navigation bar as well, which Android does not count', async () => {
  await renderScreen(<Covered />);
  screen.getByText('0');
  await raiseKeyboard({ height: 300 });
  screen.getByText('324');
});
