/** Ignores the click event that browsers send at the end of a drag. */
export function ignoreClickAfterDrag(): void {
  const ignore = (event: Event) => event.stopPropagation();
  addEventListener('click', ignore, { capture: true });
  // Stops ignoring clicks after the browser has sent the click event of the drag.
  setTimeout(() => removeEventListener('click', ignore, { capture: true }));
}
