import { useRef } from 'react';
import type { GestureResponderEvent } from 'react-native';

const doubleTapMs = 300;

/** Tells the second tap of a double tap: it was meant for what stood there before, not for what has come since. */
export function useIsDoubleTap() {
  const last = useRef(Number.NEGATIVE_INFINITY);
  return (press?: GestureResponderEvent): boolean => {
    if (!press) return false;
    const soon = press.timeStamp - last.current < doubleTapMs;
    last.current = press.timeStamp;
    // A browser counts the taps of a series; where nobody does, the time alone tells.
    const { detail = 2 } = press.nativeEvent as { detail?: number };
    return soon && detail > 1;
  };
}
