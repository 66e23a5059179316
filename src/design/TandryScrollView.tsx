/*
 * Wraps the native scroll view and reserves space at the bottom for the navigation, the safe area
 * and the keyboard. The bottom space comes from the path, the insets and the font scale, and the
 * keyboard hook adds its own inset while it follows scrolling and touches. Descendants get the
 * scroll view through `KeyboardScrollContext`. Pull to refresh shows a spinner until the promise
 * from `onRefresh` settles. Horizontal scroll views get neither the bottom space nor the built-in
 * refresh control.
 */
import { usePathname } from 'expo-router';
import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import {
  type HostInstance,
  RefreshControl,
  ScrollView,
  type ScrollViewProps,
  StyleSheet,
  useWindowDimensions,
  type ViewStyle,
} from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useMobileStyles } from './appearance';
import { screenBottomPadding } from './dockSpacing';
import { KeyboardScrollContext, keyboardDismissMode, useKeyboardAvoidingScroll } from './keyboard';
import { memoizeStyle } from './memoizeStyle';
import { paperSpace } from './tokens';

interface TandryScrollViewProps extends ScrollViewProps {
  /** Called when the user pulls down to refresh. */
  onRefresh?: () => unknown;
  /**
   * If set, even to false, it replaces the internal state, and the caller controls the spinner.
   */
  refreshing?: boolean;
  /** False if the app's bottom navigation is hidden, for example on sign-in pages. */
  hasBottomNavigation?: boolean;
  ref?: Ref<ScrollView>;
}

/** The scroll view of all full screens. System bars and the keyboard don't cover its content. */
export function TandryScrollView({
  ref,
  contentContainerStyle,
  horizontal = false,
  onRefresh,
  refreshing,
  refreshControl,
  hasBottomNavigation = true,
  onScroll,
  onTouchEnd,
  ...props
}: TandryScrollViewProps) {
  const scrollView = useRef<ScrollView & HostInstance>(null);
  // The component needs its own ref for the keyboard hook and the context, so the caller's ref is
  // pointed at the same instance. React attaches the inner ref before this runs, so `current` is
  // set.
  useImperativeHandle(ref, () => scrollView.current!);
  const keyboardAvoidance = useKeyboardAvoidingScroll(scrollView);
  // The larger of the caller's bottom padding and this space is used, and then the keyboard inset
  // is added. For example, padding 24, space 90 and inset 300 give 390.
  const bottomSpace = useBottomSpace(hasBottomNavigation);
  const { colors, styles } = useMobileStyles(makeStyles);
  const [isRefreshing, setIsRefreshing] = useState(false);

  // `await` accepts both plain values and promises, and an error thrown directly is caught as
  // well. The spinner therefore stops in each case.
  const runPullToRefresh = async () => {
    setIsRefreshing(true);
    try {
      await onRefresh?.();
    } catch {
      // The error is ignored here, because `onRefresh` must handle it.
    } finally {
      setIsRefreshing(false);
    }
  };

  // Props before the spread are defaults that the caller can change. Those after it are fixed or
  // combined with the caller's, so that the ref, the handlers and the padding keep working.
  return (
    <KeyboardScrollContext value={scrollView}>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode={keyboardDismissMode}
        showsVerticalScrollIndicator={false}
        scrollEventThrottle={16}
        {...props}
        ref={scrollView}
        style={[props.style, !horizontal && getScrollPaddingStyle(bottomSpace)]}
        horizontal={horizontal}
        onScroll={(event) => {
          // The keyboard hook sees the event first, and then the caller's handler runs. Replacing
          // one with the other would break keyboard avoidance or the caller.
          keyboardAvoidance.onScroll(event);
          onScroll?.(event);
        }}
        onTouchEnd={(event) => {
          onTouchEnd?.(event);
          // If the user has touched a text field, this scrolls to the field.
          setTimeout(keyboardAvoidance.reveal, 250);
        }}
        contentContainerStyle={
          horizontal
            ? contentContainerStyle
            : [
                styles.content,
                contentContainerStyle,
                getBottomPaddingStyle(
                  Math.max(getBottomPadding(contentContainerStyle), bottomSpace) + keyboardAvoidance.inset,
                ),
              ]
        }
        refreshControl={
          onRefresh && !horizontal ? (
            <RefreshControl
              refreshing={refreshing ?? isRefreshing}
              onRefresh={runPullToRefresh}
              colors={[colors.primary]}
              tintColor={colors.primary}
              progressBackgroundColor={colors.paper}
            />
          ) : (
            refreshControl
          )
        }
      />
    </KeyboardScrollContext>
  );
}

function useBottomSpace(hasBottomNavigation: boolean) {
  const path = usePathname();
  const { bottom } = useSafeAreaInsets();
  const { fontScale } = useWindowDimensions();
  // A null path means that no bottom navigation is shown. The path is still read each time,
  // because hooks must not be called conditionally.
  return screenBottomPadding(hasBottomNavigation ? path : null, bottom, fontScale);
}

/**
 * Finds the bottom padding in the order in which React Native applies it, from the most specific
 * key to the least. An explicit 0 counts as set. Percentages and missing values give 0, because
 * they can't be compared with a number of points.
 */
function getBottomPadding(style: ScrollViewProps['contentContainerStyle']): number {
  const { paddingBottom, paddingVertical, padding } = StyleSheet.flatten(style) ?? {};
  const bottomPadding = paddingBottom ?? paddingVertical ?? padding;
  return typeof bottomPadding === 'number' ? bottomPadding : 0;
}

/**
 * Used last in the style array, so it replaces the bottom padding of the styles before it.
 */
const getBottomPaddingStyle = memoizeStyle((paddingBottom: number) => ({ paddingBottom }));

/** Makes browsers scroll the focused element above the app's bottom navigation. */
const getScrollPaddingStyle = memoizeStyle(
  (scrollPaddingBottom: number) => ({ scrollPaddingBottom }) as ViewStyle,
);

/**
 * On wide windows, the content stops at 720 and is centered.
 */
const makeStyles = () =>
  StyleSheet.create({
    content: { padding: paperSpace.screen, width: '100%', maxWidth: 720, alignSelf: 'center' },
  });
