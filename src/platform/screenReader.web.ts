import type { HostInstance } from 'react-native';

const region = document.createElement('div');
region.ariaLive = 'polite';
// Out of sight, but still there for a screen reader.
region.style.cssText = 'position: fixed; width: 1px; height: 1px; overflow: hidden; clip-path: inset(50%);';
document.body.append(region);

export function announce(message: string): void {
  // A new element each time: the same words twice are said twice.
  const line = document.createElement('p');
  line.textContent = message;
  region.replaceChildren(line);
}

export function moveScreenReaderTo(element: HostInstance): void {
  const target = element as unknown as HTMLElement;
  // Words take the focus only when they are asked to, and never by Tab.
  target.tabIndex = -1;
  target.focus({ preventScroll: true });
}
