import type { ViewProps } from 'react-native';

/**
 * Lets the user change a value without a drag: up (1) or down (-1). On a phone, screen readers offer these actions. In
 * a browser, the arrow keys do the same.
 */
export const adjustableProps = (onAdjust: (direction: 1 | -1) => void): ViewProps => ({
  accessibilityActions: [{ name: 'increment' }, { name: 'decrement' }],
  onAccessibilityAction: ({ nativeEvent }) => onAdjust(nativeEvent.actionName === 'increment' ? 1 : -1),
});
