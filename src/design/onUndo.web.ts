/** Calls `undo` when the user undoes an edit. The browser's own undo gives wrong results for formatted text. */
export function onUndo(undo: () => void): () => void {
  const onBeforeInput = (event: InputEvent) => {
    if (event.inputType !== 'historyUndo') return;
    event.preventDefault();
    undo();
  };
  document.addEventListener('beforeinput', onBeforeInput);
  return () => document.removeEventListener('beforeinput', onBeforeInput);
}
