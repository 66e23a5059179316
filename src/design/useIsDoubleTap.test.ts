import { renderHook } from '@testing-library/react-native';
import type { GestureResponderEvent } from 'react-native';
import { useIsDoubleTap } from './useIsDoubleTap';

const tap = (timeStamp: number, nativeEvent = {}) =>
  ({ timeStamp, nativeEvent }) as unknown as GestureResponderEvent;

test.each([
  ['a phone, soon after', tap(1120), true],
  ['a phone, after a look', tap(1400), false],
  ['a browser that counts two', tap(1120, { detail: 2 }), true],
  // Such as a screen reader's press, or the Enter key.
  ['a browser that counts none', tap(1120, { detail: 0 }), false],
])('%s', async (_, second, isSecond) => {
  const { result } = await renderHook(useIsDoubleTap);
  expect(result.current(tap(1000))).toBe(false);
  expect(result.current(second)).toBe(isSecond);
});
