import { StyleSheet, type TextStyle, type ViewStyle } from 'react-native';

/** For the few styles that depend on a value of the caller: made once a value, then shared by all. */
export function memoizeStyle<Value extends string | number, Style extends ViewStyle | TextStyle>(
  make: (value: Value) => Style,
) {
  const made = new Map<Value, Style>();
  return (value: Value | undefined): Style | undefined => {
    if (value === undefined) return undefined;
    const style = made.get(value) ?? (StyleSheet.create({ style: make(value) }).style as Style);
    made.set(value, style);
    return style;
  };
}

export const backgroundStyle = memoizeStyle((backgroundColor: string) => ({ backgroundColor }));
export const textColorStyle = memoizeStyle((color: string) => ({ color }));
