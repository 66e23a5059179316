/** Ignores the click event that browsers send at the end of a drag. */
export function ignoreClickAfterDrag(): void {
  const stopClickEvent = (event: Event) => event.stopPropagation();
  addEventListener('click', stopClickEvent, { capture: true });
  // Later clicks are not ignored.
  setTimeout(() => removeEventListener('click', stopClickEvent, { capture: true }));
}
