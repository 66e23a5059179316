/** For the end of a drag. A phone doesn't take one for a tap. */
export const ignoreClickAfterDrag = (): void => {};
