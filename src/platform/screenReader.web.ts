import type { HostInstance } from 'react-native';

const liveRegion = document.createElement('div');
liveRegion.ariaLive = 'polite';
// The element is invisible, but screen readers can still read it.
liveRegion.style.cssText =
  'position: fixed; width: 1px; height: 1px; overflow: hidden; clip-path: inset(50%);';
document.body.append(liveRegion);

export function announce(message: string): void {
  // Screen readers only speak a repeated message if it is in a new element.
  const paragraph = document.createElement('p');
  paragraph.textContent = message;
  liveRegion.replaceChildren(paragraph);
}

export function moveScreenReaderTo(element: HostInstance): void {
  const htmlElement = element as unknown as HTMLElement;
  // The app can focus this element, but the Tab key can't.
  htmlElement.tabIndex = -1;
  htmlElement.focus({ preventScroll: true });
}
