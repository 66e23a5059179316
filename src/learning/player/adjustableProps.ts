import type { ViewProps } from 'react-native';

/** How hands other than a finger on the glass change a value: up (1) or down (-1). A screen reader has its own way. */
export const adjustable = (change: (direction: 1 | -1) => void): ViewProps => ({
  accessibilityActions: [{ name: 'increment' }, { name: 'decrement' }],
  onAccessibilityAction: ({ nativeEvent }) => change(nativeEvent.actionName === 'increment' ? 1 : -1),
});
