import type { ViewProps } from 'react-native';

/**
 * Returns props for a slider, so that the user can change its value with a screen reader or, in a browser, with the
 * arrow keys.
 */
export const getAdjustableProps = (onAdjust: (direction: 1 | -1) => void): ViewProps => ({
  accessibilityActions: [{ name: 'increment' }, { name: 'decrement' }],
  onAccessibilityAction: ({ nativeEvent }) => onAdjust(nativeEvent.actionName === 'increment' ? 1 : -1),
});
