import { AccessibilityInfo } from 'react-native';

/** Has the screen reader say something that no change on the screen would make it say. Nobody else hears it. */
export const announce = (message: string): void => AccessibilityInfo.announceForAccessibility(message);
