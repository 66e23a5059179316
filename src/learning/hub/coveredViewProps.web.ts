import type { ViewProps } from 'react-native';

// In a browser, the keyboard could still reach a view that is only hidden from screen readers.
export const coveredViewProps = (isCovered: boolean) =>
  ({ 'aria-hidden': isCovered, inert: isCovered }) as ViewProps;
