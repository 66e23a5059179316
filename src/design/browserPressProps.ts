import type { AccessibilityRole, AccessibilityState, PressableProps, TextProps } from 'react-native';
import type { RowAction } from './rowActionContext';

export interface PressableInfo {
  role: AccessibilityRole;
  state: AccessibilityState | undefined;
  onPress: PressableProps['onPress'];
  rowAction: RowAction | null;
}

/** Returns additional props for pressable elements in browsers. Phones need none. */
export const getBrowserPressProps = (_pressed: PressableInfo): PressableProps => ({});

/** Returns additional props for links inside a text in browsers. Phones need none. */
export const getBrowserLinkProps = (_onPress: TextProps['onPress']): TextProps => ({});
