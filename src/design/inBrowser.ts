import type { AccessibilityRole, AccessibilityState, PressableProps } from 'react-native';
import type { RowActionValue } from './rowAction';

export interface Pressed {
  role: AccessibilityRole;
  state: AccessibilityState | undefined;
  onPress: PressableProps['onPress'];
  rowAction: RowActionValue | null;
}

/** What a pressable needs besides in a browser; a phone needs nothing. */
export const inBrowser = (_pressed: Pressed): PressableProps => ({});
