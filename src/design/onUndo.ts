/** Tells when the person takes back an edit. A phone does that by itself. */
export const onUndo = (_undo: () => void) => () => {};
