/*
 * Checks that a second press counts as a double tap only if it comes quickly and, in a browser,
 * its `detail` is above 1.
 */
import { renderHook } from '@testing-library/react-native';
import type { GestureResponderEvent } from 'react-native';
import { useIsDoubleTap } from './useIsDoubleTap';

const tap = (timeStamp: number, nativeEvent = {}) =>
  ({ timeStamp, nativeEvent }) as unknown as GestureResponderEvent;

test.each([
  ['a quick second tap on a phone', tap(1120), true],
  ['a slow second tap on a phone', tap(1400), false],
  ['a quick second tap in a browser', tap(1120, { detail: 2 }), true],
  // `detail` is 0 if the user has pressed a key.
  ['a press of the Enter key in a browser', tap(1120, { detail: 0 }), false],
])('detects whether the user tapped twice: %s', async (_, second, isSecond) => {
  const { result } = await renderHook(useIsDoubleTap);
  // The hook starts from negative infinity, so the gap before a first tap is infinite and never
  // counts.
  expect(result.current(tap(1000))).toBe(false);
  expect(result.current(second)).toBe(isSecond);
});
