/** Does nothing on phones, because only browsers send a click event after a drag. */
export const ignoreClickAfterDrag = (): void => {};
