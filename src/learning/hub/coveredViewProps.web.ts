import type { ViewProps } from 'react-native';

// In a browser, `inert` is also needed. Otherwise the keyboard could reach the covered view.
export const getCoveredViewProps = (isCovered: boolean) =>
  ({ 'aria-hidden': isCovered, inert: isCovered }) as ViewProps;
