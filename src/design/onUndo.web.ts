/** Calls `undo` when the user undoes an edit in the browser. */
export function onUndo(undo: () => void): () => void {
  const onBeforeInput = (event: InputEvent) => {
    if (event.inputType !== 'historyUndo') return;
    event.preventDefault();
    undo();
  };
  document.addEventListener('beforeinput', onBeforeInput);
  return () => document.removeEventListener('beforeinput', onBeforeInput);
}
