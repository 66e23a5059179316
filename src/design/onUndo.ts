/** This function is only needed in browsers. */
export const onUndo = (_undo: () => void) => () => {};
