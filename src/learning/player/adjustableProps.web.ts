import type { ViewProps } from 'react-native';

const directionsByKey: Partial<Record<string, 1 | -1>> = {
  ArrowRight: 1,
  ArrowUp: 1,
  ArrowLeft: -1,
  ArrowDown: -1,
};

export const getAdjustableProps = (onAdjust: (direction: 1 | -1) => void) =>
  ({
    tabIndex: 0,
    onKeyDown(event: KeyboardEvent) {
      const direction = directionsByKey[event.key];
      if (!direction) return;
      event.preventDefault();
      onAdjust(direction);
    },
  }) as ViewProps;
