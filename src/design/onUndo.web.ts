/** A browser takes back edits by its own memory of the text, and garbles one that was formatted meanwhile. */
export function onUndo(undo: () => void): () => void {
  const takeOver = (event: InputEvent) => {
    if (event.inputType !== 'historyUndo') return;
    event.preventDefault();
    undo();
  };
  document.addEventListener('beforeinput', takeOver);
  return () => document.removeEventListener('beforeinput', takeOver);
}
