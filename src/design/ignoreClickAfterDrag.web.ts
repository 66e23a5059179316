/** Ignores the click event that browsers send at the end of a drag. */
export function ignoreClickAfterDrag(): void {
  const stopClickEvent = (event: Event) => event.stopPropagation();
  addEventListener('click', stopClickEvent, { capture: true });
  // Stops ignoring clicks after the browser has sent the click event of the drag.
  setTimeout(() => removeEventListener('click', stopClickEvent, { capture: true }));
}
