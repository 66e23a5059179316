import { createContext, type RefObject, use, useCallback, useEffect, useRef, useState } from 'react';
import {
  Keyboard,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  Platform,
  TextInput,
} from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

/**
 * Dragging a page puts the keyboard away. In a browser every scrolling would, even the one that brings the
 * focused field into view.
 */
export const keyboardDismissMode = Platform.OS === 'web' ? 'none' : 'on-drag';

/** Space kept between the focused field and the keyboard. */
const revealMargin = 24;

interface ScrollTarget {
  measureInWindow(callback: (x: number, y: number, width: number, height: number) => void): void;
  scrollTo(options: { y: number; animated: boolean }): void;
}

/** The scroll view around a text field. Pages and sheets beneath it have theirs, which must keep its place. */
export const FieldScroll = createContext<RefObject<ScrollTarget | null> | null>(null);
let focusedWithin: RefObject<ScrollTarget | null> | null = null;

/** To be called when a text field gets the focus. */
export function useFocusPlace(): () => void {
  const around = use(FieldScroll);
  return () => {
    focusedWithin = around;
  };
}

/** Keeps the focused text field of a scroll view above the keyboard. Wants a `FieldScroll` around the view. */
export function useKeyboardAvoidingScroll(scrollView: RefObject<ScrollTarget | null>) {
  const [inset, setInset] = useState(0);
  const offset = useRef(0);
  const keyboardTop = useRef<number | null>(null);

  const onScroll = useCallback((event: NativeSyntheticEvent<NativeScrollEvent>) => {
    offset.current = event.nativeEvent.contentOffset.y;
  }, []);

  const reveal = useCallback(() => {
    const top = keyboardTop.current;
    if (top === null || focusedWithin !== scrollView) return;
    TextInput.State.currentlyFocusedInput()?.measureInWindow((_x, y, _width, height) => {
      const hidden = y + height + revealMargin - top;
      if (hidden > 0) scrollView.current?.scrollTo({ y: offset.current + hidden, animated: true });
    });
  }, [scrollView]);

  useEffect(() => {
    const shown = Keyboard.addListener('keyboardDidShow', ({ endCoordinates: { screenY } }) => {
      keyboardTop.current = screenY;
      scrollView.current?.measureInWindow((_x, y, _width, height) =>
        setInset(Math.max(0, y + height - screenY)),
      );
      // The content grows by the inset first.
      setTimeout(reveal, 60);
    });
    const hidden = Keyboard.addListener('keyboardDidHide', () => {
      keyboardTop.current = null;
      setInset(0);
    });
    return () => {
      shown.remove();
      hidden.remove();
    };
  }, [scrollView, reveal]);

  return { inset, onScroll, reveal };
}

/** How much of the screen the keyboard covers from below, else 0. */
export function useKeyboardHeight(): number {
  const { bottom } = useSafeAreaInsets();
  const [height, setHeight] = useState(0);
  useEffect(() => {
    const shown = Keyboard.addListener('keyboardDidShow', (event) => setHeight(event.endCoordinates.height));
    const hidden = Keyboard.addListener('keyboardDidHide', () => setHeight(0));
    return () => {
      shown.remove();
      hidden.remove();
    };
  }, []);
  // Android leaves out the navigation bar, which the keyboard covers too.
  return height && height + bottom;
}
