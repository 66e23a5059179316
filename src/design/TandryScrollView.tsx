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
import { FieldScroll, keyboardDismissMode, useKeyboardAvoidingScroll } from './keyboard';
import { memoizeStyle } from './memoizeStyle';
import { paperSpace } from './tokens';

interface TandryScrollViewProps extends ScrollViewProps {
  /** Turns on pull-to-refresh; the spinner stays until the promise settles. */
  onRefresh?: () => unknown;
  refreshing?: boolean;
  /** False for a page that may stand in place of all others: the dock is gone then, though the address is one of its own. */
  dock?: boolean;
  ref?: Ref<ScrollView>;
}

/** The scroll container of every full screen: a centred column, clear of dock, system bar and keyboard. */
export function TandryScrollView({
  ref,
  contentContainerStyle,
  horizontal = false,
  onRefresh,
  refreshing,
  refreshControl,
  dock = true,
  onScroll,
  onTouchEnd,
  ...props
}: TandryScrollViewProps) {
  const scrollView = useRef<ScrollView & HostInstance>(null);
  useImperativeHandle(ref, () => scrollView.current!);
  const keyboard = useKeyboardAvoidingScroll(scrollView);
  const bottomRoom = useBottomRoom(dock);
  const { colors, styles } = useMobileStyles(makeStyles);
  const [pulled, setPulled] = useState(false);

  const refresh = async () => {
    setPulled(true);
    try {
      await onRefresh?.();
    } catch {
      // Whoever refreshes reports its own failures.
    } finally {
      setPulled(false);
    }
  };

  return (
    <FieldScroll value={scrollView}>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode={keyboardDismissMode}
        showsVerticalScrollIndicator={false}
        scrollEventThrottle={16}
        {...props}
        ref={scrollView}
        style={[props.style, !horizontal && focusedAbove(bottomRoom)]}
        horizontal={horizontal}
        onScroll={(event) => {
          keyboard.onScroll(event);
          onScroll?.(event);
        }}
        onTouchEnd={(event) => {
          onTouchEnd?.(event);
          // By then another field may have the focus while the keyboard stays open.
          setTimeout(keyboard.reveal, 250);
        }}
        contentContainerStyle={
          horizontal
            ? contentContainerStyle
            : [
                styles.content,
                contentContainerStyle,
                paddedBelow(Math.max(bottomPaddingOf(contentContainerStyle), bottomRoom) + keyboard.inset),
              ]
        }
        refreshControl={
          onRefresh && !horizontal ? (
            <RefreshControl
              refreshing={refreshing ?? pulled}
              onRefresh={refresh}
              colors={[colors.primary]}
              tintColor={colors.primary}
              progressBackgroundColor={colors.paper}
            />
          ) : (
            refreshControl
          )
        }
      />
    </FieldScroll>
  );
}

function useBottomRoom(dock: boolean) {
  const path = usePathname();
  const { bottom } = useSafeAreaInsets();
  const { fontScale } = useWindowDimensions();
  return screenBottomPadding(dock ? path : null, bottom, fontScale);
}

function bottomPaddingOf(style: ScrollViewProps['contentContainerStyle']): number {
  const { paddingBottom, paddingVertical, padding } = StyleSheet.flatten(style) ?? {};
  const bottom = paddingBottom ?? paddingVertical ?? padding;
  return typeof bottom === 'number' ? bottom : 0;
}

const paddedBelow = memoizeStyle((paddingBottom: number) => ({ paddingBottom }));

/** A browser scrolls to what the keyboard reaches: not to behind the dock. */
const focusedAbove = memoizeStyle((scrollPaddingBottom: number) => ({ scrollPaddingBottom }) as ViewStyle);

const makeStyles = () =>
  StyleSheet.create({
    content: { padding: paperSpace.screen, width: '100%', maxWidth: 720, alignSelf: 'center' },
  });
