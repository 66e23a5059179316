import type { ViewProps } from 'react-native';

// A browser's keyboard also finds what is hidden from screen readers.
export const behind = (covered: boolean) => ({ 'aria-hidden': covered, inert: covered }) as ViewProps;
