import type { AccessibilityRole, AccessibilityState, PressableProps, TextProps } from 'react-native';
import type { RowActionValue } from './rowActionContext';

export interface PressableInfo {
  role: AccessibilityRole;
  state: AccessibilityState | undefined;
  onPress: PressableProps['onPress'];
  rowAction: RowActionValue | null;
}

/** Returns additional props for pressable elements in browsers. Phones need none. */
export const browserPressProps = (_pressed: PressableInfo): PressableProps => ({});

/** Returns additional props for links inside a text in browsers. Phones need none. */
export const browserLinkProps = (_onPress: TextProps['onPress']): TextProps => ({});
