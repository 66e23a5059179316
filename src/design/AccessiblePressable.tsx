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
import { browserPressProps } from './browserPressProps';
import { RowAction } from './rowActionContext';

export const minimumTouchTarget = 48;

type PressState = PressableStateCallbackType & { hovered?: boolean; focused?: boolean };

export interface AccessiblePressableProps extends Omit<PressableProps, 'style'> {
  style?: StyleProp<ViewStyle> | ((state: PressState) => StyleProp<ViewStyle>);
  /** Cuts content and pressed feedback at the element's bounds. */
  clipFeedback?: boolean;
  ref?: Ref<View>;
}

/** Every tappable element: at least 48 by 48 to the finger, a button to a screen reader. */
export function AccessiblePressable({
  style,
  hitSlop,
  disabled,
  accessibilityRole = 'button',
  accessibilityState,
  clipFeedback = true,
  ...props
}: AccessiblePressableProps) {
  const rowAction = use(RowAction);
  const styleIn = (state: PressState) => (typeof style === 'function' ? style(state) : style);
  const { width, height, minWidth, minHeight } =
    StyleSheet.flatten(styleIn({ pressed: false, hovered: false })) ?? {};
  const state = disabled == null ? accessibilityState : { ...accessibilityState, disabled };
  const [vertical, horizontal] = [slopFor(height, minHeight), slopFor(width, minWidth)];
  const feedback = !props.android_ripple && !disabled;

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
      accessibilityState={state}
      {...browserPressProps({ role: accessibilityRole, state, onPress: props.onPress, rowAction })}
      style={(pressState) => [
        isSmall(width) ? null : styles.wide,
        isSmall(height) ? null : styles.high,
        styleIn(pressState),
        pressState.pressed && feedback && styles.pressed,
        clipFeedback ? styles.clipped : styles.overflowing,
      ]}
    />
  );
}

const isSmall = (size: unknown) => typeof size === 'number' && size < minimumTouchTarget;

/** How far the touch reaches over an edge: to 48 in all, or a little where the size isn't known. */
function slopFor(size: unknown, least: unknown): number {
  if (isSmall(size)) return missing(size as number);
  // A least size of 0 only lets the element shrink: nobody knows how far.
  return least && isSmall(least) ? Math.max(4, missing(least as number)) : 4;
}

/** On each of two sides. */
const missing = (size: number) => Math.ceil((minimumTouchTarget - size) / 2);

const styles = StyleSheet.create({
  wide: { minWidth: minimumTouchTarget },
  high: { minHeight: minimumTouchTarget },
  pressed: { opacity: 0.72, transform: [{ scale: 0.98 }] },
  clipped: { overflow: 'hidden' },
  overflowing: { overflow: 'visible' },
});
