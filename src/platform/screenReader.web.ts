import type { HostInstance } from 'react-native';

const region = document.createElement('div');
region.ariaLive = 'polite';
// Invisible, but still available to screen readers.
region.style.cssText = 'position: fixed; width: 1px; height: 1px; overflow: hidden; clip-path: inset(50%);';
document.body.append(region);

export function announce(message: string): void {
  // Uses a new element each time, so that the same message is read out again.
  const line = document.createElement('p');
  line.textContent = message;
  region.replaceChildren(line);
}

export function moveScreenReaderTo(element: HostInstance): void {
  const target = element as unknown as HTMLElement;
  // Makes the element focusable by script, but not with the Tab key.
  target.tabIndex = -1;
  target.focus({ preventScroll: true });
}
