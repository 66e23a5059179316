import type { ViewProps } from 'react-native';

/** Returns props that let the user change a slider with a screen reader or the arrow keys. */
export const getAdjustableProps = (onAdjust: (direction: 1 | -1) => void): ViewProps => ({
  accessibilityActions: [{ name: 'increment' }, { name: 'decrement' }],
  onAccessibilityAction: ({ nativeEvent }) => onAdjust(nativeEvent.actionName === 'increment' ? 1 : -1),
});
