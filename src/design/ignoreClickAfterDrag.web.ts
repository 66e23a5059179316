/** For the end of a drag: where a mouse lets go, the browser clicks. */
export function ignoreClickAfterDrag(): void {
  const ignore = (event: Event) => event.stopPropagation();
  addEventListener('click', ignore, { capture: true });
  // The click, if there is one, belongs to the same moment.
  setTimeout(() => removeEventListener('click', ignore, { capture: true }));
}
