import { AccessibilityInfo, type HostInstance } from 'react-native';

/** Has the screen reader say something that no change on the screen would make it say. Nobody else hears it. */
export const announce = (message: string): void => AccessibilityInfo.announceForAccessibility(message);

/** Has the screen reader go on from here, after a new page has taken the place of the one it was reading. */
export const moveScreenReaderTo = (element: HostInstance): void =>
  AccessibilityInfo.sendAccessibilityEvent(element, 'focus');
