import type { ViewProps } from 'react-native';

// In a browser, `inert` prevents the keyboard from reaching the covered view.
export const getCoveredViewProps = (isCovered: boolean) =>
  ({ 'aria-hidden': isCovered, inert: isCovered }) as ViewProps;
