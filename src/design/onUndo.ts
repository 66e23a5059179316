/** Does nothing on phones. In browsers, it calls `undo` when the user undoes an edit. */
export const onUndo = (_undo: () => void) => () => {};
