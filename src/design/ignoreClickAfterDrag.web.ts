/** Ignores the click event that browsers send at the end of a drag. */
export function ignoreClickAfterDrag(): void {
  const ignore = (event: Event) => event.stopPropagation();
  addEventListener('click', ignore, { capture: true });
  // If there is a click event, it is sent before this timeout.
  setTimeout(() => removeEventListener('click', ignore, { capture: true }));
}
