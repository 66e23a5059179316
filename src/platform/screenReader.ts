import { AccessibilityInfo, type HostInstance } from 'react-native';

/** Makes the screen reader speak a message. */
export const announce = (message: string): void => AccessibilityInfo.announceForAccessibility(message);

/** Makes the screen reader continue at this element. */
export const moveScreenReaderTo = (element: HostInstance): void =>
  AccessibilityInfo.sendAccessibilityEvent(element, 'focus');
