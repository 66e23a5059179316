import type { HostInstance } from 'react-native';

/** All that a screen reader was given to say, in order. */
export const announced: string[] = [];

export function announce(message: string): void {
  announced.push(message);
}

/** Where it was sent last. */
export const reading = { from: null as HostInstance | null };

export function moveScreenReaderTo(element: HostInstance): void {
  reading.from = element;
}
