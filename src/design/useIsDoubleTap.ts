import { useRef } from 'react';
import type { GestureResponderEvent } from 'react-native';

const doubleTapMs = 300;

/** Returns a function that checks whether a press is the second tap of a double tap. */
export function useIsDoubleTap() {
  const lastTapTime = useRef(Number.NEGATIVE_INFINITY);
  return (press?: GestureResponderEvent): boolean => {
    if (!press) return false;
    const isWithinDoubleTapTime = press.timeStamp - lastTapTime.current < doubleTapMs;
    lastTapTime.current = press.timeStamp;
    // In browsers, `detail` is the number of taps. Phones don't have this value.
    const { detail = 2 } = press.nativeEvent as { detail?: number };
    return isWithinDoubleTapTime && detail > 1;
  };
}
