import type { ViewProps } from 'react-native';

/** Returns props that hide a view from screen readers while another view covers it. */
export const getCoveredViewProps = (isCovered: boolean): ViewProps => ({ 'aria-hidden': isCovered });
