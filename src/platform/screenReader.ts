import { AccessibilityInfo, type HostInstance } from 'react-native';

/** Makes the screen reader read out a message that isn't visible on the screen. */
export const announce = (message: string): void => AccessibilityInfo.announceForAccessibility(message);

/** Moves the screen reader to this element, for example after a new page has replaced the old one. */
export const moveScreenReaderTo = (element: HostInstance): void =>
  AccessibilityInfo.sendAccessibilityEvent(element, 'focus');
