import type { AccessibilityRole, AccessibilityState, PressableProps, TextProps } from 'react-native';
import type { RowAction } from './rowActionContext';

export interface PressableInfo {
  role: AccessibilityRole;
  state: AccessibilityState | undefined;
  onPress: PressableProps['onPress'];
  rowAction: RowAction | null;
}

/** Phones need no additional props for pressable elements. */
export const getBrowserPressProps = (_pressed: PressableInfo): PressableProps => ({});

/** Phones need no additional props for links. */
export const getBrowserLinkProps = (_onPress: TextProps['onPress']): TextProps => ({});
