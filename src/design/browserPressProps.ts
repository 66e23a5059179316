import type { AccessibilityRole, AccessibilityState, PressableProps, TextProps } from 'react-native';
import type { RowActionValue } from './rowAction';

export interface Pressed {
  role: AccessibilityRole;
  state: AccessibilityState | undefined;
  onPress: PressableProps['onPress'];
  rowAction: RowActionValue | null;
}

/** What a pressable needs besides in a browser; a phone needs nothing. */
export const inBrowser = (_pressed: Pressed): PressableProps => ({});

/** Likewise a text that can be pressed. */
export const linkInBrowser = (_onPress: TextProps['onPress']): TextProps => ({});
