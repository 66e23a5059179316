/*
 * Caches registered styles by value, so repeated renders with the same color get the same style
 * object.
 */
import { StyleSheet, type TextStyle, type ViewStyle } from 'react-native';

/** Returns a function that creates the style for each value only once. */
export function memoizeStyle<Value extends string | number, Style extends ViewStyle | TextStyle>(
  createStyle: (value: Value) => Style,
) {
  // Each call of `memoizeStyle` has its own map. Entries are never removed, so the values should
  // come from a limited set.
  const stylesByValue = new Map<Value, Style>();
  return (value: Value | undefined): Style | undefined => {
    if (value === undefined) return undefined;
    const style =
      stylesByValue.get(value) ?? (StyleSheet.create({ style: createStyle(value) }).style as Style);
    stylesByValue.set(value, style);
    return style;
  };
}

export const getBackgroundStyle = memoizeStyle((backgroundColor: string) => ({ backgroundColor }));
export const getTextColorStyle = memoizeStyle((color: string) => ({ color }));
