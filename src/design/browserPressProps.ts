import type { AccessibilityRole, AccessibilityState, PressableProps, TextProps } from 'react-native';
import type { RowActionValue } from './rowActionContext';

export interface PressableInfo {
  role: AccessibilityRole;
  state: AccessibilityState | undefined;
  onPress: PressableProps['onPress'];
  rowAction: RowActionValue | null;
}

/** What a pressable needs besides in a browser; a phone needs nothing. */
export const browserPressProps = (_pressed: PressableInfo): PressableProps => ({});

/** Likewise a text that can be pressed. */
export const browserLinkProps = (_onPress: TextProps['onPress']): TextProps => ({});
