import type { ViewProps } from 'react-native';

/** For what stays, scrolled as it was, behind something that covers it: nobody reaches it. */
export const behind = (covered: boolean): ViewProps => ({ 'aria-hidden': covered });
