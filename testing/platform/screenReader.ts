import type { HostInstance } from 'react-native';

/** All messages that the app has sent to the screen reader. */
export const announcedMessages: string[] = [];

export function announce(message: string): void {
  announcedMessages.push(message);
}

/** The element that the screen reader is focused on. */
export const screenReaderFocus = { element: null as HostInstance | null };

export function moveScreenReaderTo(element: HostInstance): void {
  screenReaderFocus.element = element;
}
