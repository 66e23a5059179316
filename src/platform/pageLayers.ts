import { isAppCovered, onAppCoverChange } from './appCovered';
import { onBackButton } from './device';

/**
 * Whatever draws above the page in a browser. Each layer is a dialog element: the browser keeps the
 * newest on top, holds the focus in it and puts everything below out of reach.
 */
const layers: HTMLDialogElement[] = [];

onAppCoverChange(() => {
  for (const dialog of layers) {
    if (isAppCovered()) dialog.close();
    else dialog.showModal();
  }
});

/**
 * The second tap of a double tap was meant for what lay there at the first: not for the page or the question that came
 * since, nor for what the closing sheet laid bare.
 */
let tapped: HTMLDialogElement | string | undefined;

const onClick = (event: MouseEvent) => {
  const top = layers.at(-1) ?? location.pathname;
  if (event.detail < 2) tapped = top;
  else if (tapped !== top) event.stopImmediatePropagation();
};
document.addEventListener('click', onClick, { capture: true });

/**
 * A closing layer gives the focus back. React, which usually takes the layer away, hears of no focus while it does so;
 * hence a moment later, or before the next layer comes.
 */
let closing: { dialog: HTMLDialogElement; focused: Element | null }[] = [];

/** The button that asked often rests while the question is open, and takes the focus only when it is drawn anew. */
function giveBackFocus(element: Element | null, tries = 10): void {
  if (!(element instanceof HTMLElement) || document.activeElement !== document.body) return;
  element.focus();
  if (tries > 0) requestAnimationFrame(() => giveBackFocus(element, tries - 1));
}

function closeLayers(): void {
  for (const { dialog, focused } of closing) {
    dialog.close();
    dialog.remove();
    giveBackFocus(focused);
    // The browser gives a text field the focus without the caret: it would take no key.
    const field = document.activeElement;
    if (field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement) {
      field.blur();
      field.focus();
    }
  }
  closing = [];
}

/** Puts the dialog above all others until the returned function takes it away. */
export function addLayer(dialog: HTMLDialogElement, requestClose: () => void): () => void {
  closeLayers();
  const focused = document.activeElement;
  dialog.classList.add('layer');
  dialog.addEventListener('cancel', (event) => {
    // A file input inside cancels too, and its event rises up to here.
    if (event.target !== dialog) return;
    event.preventDefault();
    requestClose();
  });
  dialog.addEventListener('close', () => {
    // The second Escape in a row closes a dialog without asking. Only its owner may do that.
    if (layers.includes(dialog) && !dialog.open && !isAppCovered()) dialog.showModal();
  });
  const stopBackButton = onBackButton(() => {
    requestClose();
    return true;
  });
  document.body.append(dialog);
  layers.push(dialog);
  if (!isAppCovered()) dialog.showModal();

  return () => {
    layers.splice(layers.indexOf(dialog), 1);
    stopBackButton();
    closing.push({ dialog, focused });
    queueMicrotask(closeLayers);
  };
}

const style = document.createElement('style');
style.textContent = `
.layer {
  position: fixed; inset: 0; width: 100%; height: 100%; max-width: none; max-height: none;
  margin: 0; padding: 0; border: 0; outline: none; overflow: hidden; background: transparent;
}
.layer[open] { display: flex; flex-direction: column; }
.layer::backdrop { background: transparent; }
@media (prefers-reduced-motion: no-preference) {
  .layer-fade { animation: layer-fade 0.2s ease-out; }
  /* The sheet rises, the shade behind it only appears. */
  .layer-slide { animation: layer-fade 0.2s ease-out; }
  .layer-slide [aria-modal] { animation: layer-slide 0.25s ease-out; }
}
@keyframes layer-fade { from { opacity: 0; } }
@keyframes layer-slide { from { transform: translateY(100%); } }
`;
document.head.append(style);
