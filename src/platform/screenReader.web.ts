import type { HostInstance } from 'react-native';

const liveRegion = document.createElement('div');
liveRegion.ariaLive = 'polite';
// Hides the element, but not from screen readers.
liveRegion.style.cssText =
  'position: fixed; width: 1px; height: 1px; overflow: hidden; clip-path: inset(50%);';
document.body.append(liveRegion);

export function announce(message: string): void {
  // Creates a new element each time. Otherwise, screen readers wouldn't read out a repeated message.
  const paragraph = document.createElement('p');
  paragraph.textContent = message;
  liveRegion.replaceChildren(paragraph);
}

export function moveScreenReaderTo(element: HostInstance): void {
  const htmlElement = element as unknown as HTMLElement;
  // Makes the element focusable by script, but not with the Tab key.
  htmlElement.tabIndex = -1;
  htmlElement.focus({ preventScroll: true });
}
