import type { ViewProps } from 'react-native';

/**
 * For a view that stays mounted behind another one, so that it keeps its scroll position. While it is covered, screen
 * readers ignore it.
 */
export const coveredViewProps = (isCovered: boolean): ViewProps => ({ 'aria-hidden': isCovered });
