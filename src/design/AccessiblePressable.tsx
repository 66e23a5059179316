/*
 * Wraps Pressable so that an element drawn smaller than the touch target can still be hit. The
 * caller's style is resolved once for the resting state to read its size, and each axis then gets
 * a minimum size or extra touch space around it. While drawing, the same style runs again with the
 * real press state. Inside a RowActionContext the element also offers the row's action to screen
 * readers.
 */
import { type Ref, use } from 'react';
import {
  Pressable,
  type PressableProps,
  type PressableStateCallbackType,
  type StyleProp,
  StyleSheet,
  type View,
  type ViewStyle,
} from 'react-native';
import { getBrowserPressProps } from './browserPressProps';
import { RowActionContext } from './rowActionContext';

export const minimumTouchTarget = 48;

type PressState = PressableStateCallbackType & { hovered?: boolean; focused?: boolean };

export interface AccessiblePressableProps extends Omit<PressableProps, 'style'> {
  style?: StyleProp<ViewStyle> | ((state: PressState) => StyleProp<ViewStyle>);
  /** Hides everything that is drawn outside the element. */
  clipFeedback?: boolean;
  ref?: Ref<View>;
}

/** Use this for all elements that can be pressed. The touch target is at least 48 × 48. */
export function AccessiblePressable({
  style,
  hitSlop,
  disabled,
  accessibilityRole = 'button',
  accessibilityState,
  clipFeedback = true,
  ...props
}: AccessiblePressableProps) {
  // Spread before the caller's props, so a caller that passes its own accessibility actions
  // replaces the row action.
  const rowAction = use(RowActionContext);
  const getStyle = (state: PressState) => (typeof style === 'function' ? style(state) : style);
  // Only the resting size counts. A style that changes its size while pressed doesn't change the
  // touch space.
  const { width, height, minWidth, minHeight } =
    StyleSheet.flatten(getStyle({ pressed: false, hovered: false })) ?? {};
  // Without a `disabled` prop the caller's state passes through as it is. Otherwise the prop wins,
  // even when it is false.
  const fullAccessibilityState = disabled == null ? accessibilityState : { ...accessibilityState, disabled };
  const [vertical, horizontal] = [getHitSlop(height, minHeight), getHitSlop(width, minWidth)];
  // A ripple already shows the press, so the fade and shrink are left out.
  const showsPressFeedback = !props.android_ripple && !disabled;

  return (
    <Pressable
      {...(rowAction && {
        accessibilityActions: [{ name: 'delete', label: rowAction.label }],
        onAccessibilityAction: rowAction.run,
      })}
      {...props}
      disabled={disabled}
      hitSlop={hitSlop ?? { top: vertical, bottom: vertical, left: horizontal, right: horizontal }}
      accessibilityRole={accessibilityRole}
      accessibilityState={fullAccessibilityState}
      {...getBrowserPressProps({
        role: accessibilityRole,
        state: fullAccessibilityState,
        onPress: props.onPress,
        rowAction,
      })}
      style={(pressState) => [
        isTooSmallToTouch(width) ? null : styles.minTouchWidth,
        isTooSmallToTouch(height) ? null : styles.minTouchHeight,
        getStyle(pressState),
        pressState.pressed && showsPressFeedback && styles.pressed,
        clipFeedback ? styles.clipped : styles.overflowing,
      ]}
    />
  );
}

/**
 * Percentages and missing sizes are not numbers, so they count as large enough here and get the
 * minimum size style instead.
 */
const isTooSmallToTouch = (size: unknown) => typeof size === 'number' && size < minimumTouchTarget;

/** Returns how much touch space a small element needs on each side. */
function getHitSlop(size: unknown, minSize: unknown): number {
  // A fixed size of 24 gets 12 on each side: 24 + 2 × 12 = 48. A minimum size of 44 would need
  // only 2, but gets 4.
  if (isTooSmallToTouch(size)) return getMissingSpacePerSide(size as number);
  // A minimum size of 0 is ignored, because the actual size may be larger.
  return minSize && isTooSmallToTouch(minSize) ? Math.max(4, getMissingSpacePerSide(minSize as number)) : 4;
}

const getMissingSpacePerSide = (size: number) => Math.ceil((minimumTouchTarget - size) / 2);

const styles = StyleSheet.create({
  minTouchWidth: { minWidth: minimumTouchTarget },
  minTouchHeight: { minHeight: minimumTouchTarget },
  pressed: { opacity: 0.72, transform: [{ scale: 0.98 }] },
  clipped: { overflow: 'hidden' },
  overflowing: { overflow: 'visible' },
});
