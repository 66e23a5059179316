import { createContext, type RefObject, use, useCallback, useEffect, useRef, useState } from 'react';
import {
  Keyboard,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  Platform,
  TextInput,
} from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

/** Scrolling closes the keyboard on phones, but not in browsers. */
export const keyboardDismissMode = Platform.OS === 'web' ? 'none' : 'on-drag';

/** The space between the focused field and the keyboard. */
const keyboardMargin = 24;

interface ScrollableView {
  measureInWindow(callback: (x: number, y: number, width: number, height: number) => void): void;
  scrollTo(options: { y: number; animated: boolean }): void;
}

/** Gives text fields access to the scroll view around them. */
export const KeyboardScrollContext = createContext<RefObject<ScrollableView | null> | null>(null);
let focusedScrollView: RefObject<ScrollableView | null> | null = null;

/** Returns a function that text fields must call when they get the focus. */
export function useTrackFocusedScrollView(): () => void {
  const scrollView = use(KeyboardScrollContext);
  return () => {
    focusedScrollView = scrollView;
  };
}

/** Scrolls the focused text field above the keyboard. */
export function useKeyboardAvoidingScroll(scrollView: RefObject<ScrollableView | null>) {
  const [inset, setInset] = useState(0);
  const scrollOffset = useRef(0);
  const keyboardTop = useRef<number | null>(null);

  const onScroll = useCallback((event: NativeSyntheticEvent<NativeScrollEvent>) => {
    scrollOffset.current = event.nativeEvent.contentOffset.y;
  }, []);

  const scrollToFocusedInput = useCallback(() => {
    const keyboardTopEdge = keyboardTop.current;
    if (keyboardTopEdge === null || focusedScrollView !== scrollView) return;
    TextInput.State.currentlyFocusedInput()?.measureInWindow((_x, y, _width, height) => {
      const hiddenHeight = y + height + keyboardMargin - keyboardTopEdge;
      if (hiddenHeight > 0)
        scrollView.current?.scrollTo({ y: scrollOffset.current + hiddenHeight, animated: true });
    });
  }, [scrollView]);

  useEffect(() => {
    const keyboardOpenListener = Keyboard.addListener(
      'keyboardDidShow',
      ({ endCoordinates: { screenY } }) => {
        keyboardTop.current = screenY;
        scrollView.current?.measureInWindow((_x, y, _width, height) =>
          setInset(Math.max(0, y + height - screenY)),
        );
        // Waits until there is enough space below the content to scroll.
        setTimeout(scrollToFocusedInput, 60);
      },
    );
    const keyboardCloseListener = Keyboard.addListener('keyboardDidHide', () => {
      keyboardTop.current = null;
      setInset(0);
    });
    return () => {
      keyboardOpenListener.remove();
      keyboardCloseListener.remove();
    };
  }, [scrollView, scrollToFocusedInput]);

  return { inset, onScroll, reveal: scrollToFocusedInput };
}

/** The height of the screen area that the keyboard covers, or 0 if it is closed. */
export function useKeyboardHeight(): number {
  const { bottom } = useSafeAreaInsets();
  const [height, setHeight] = useState(0);
  useEffect(() => {
    const keyboardOpenListener = Keyboard.addListener('keyboardDidShow', (event) =>
      setHeight(event.endCoordinates.height),
    );
    const keyboardCloseListener = Keyboard.addListener('keyboardDidHide', () => setHeight(0));
    return () => {
      keyboardOpenListener.remove();
      keyboardCloseListener.remove();
    };
  }, []);
  // Android's keyboard height doesn't include the phone's navigation bar.
  return height && height + bottom;
}
