import { isAppCovered, onAppCoverChange } from './appCovered';
import { onBackButton } from './device';

/**
 * Everything that is shown above the page in a browser. Each layer is a modal <dialog>: the browser shows the newest on
 * top, keeps the focus in it, and blocks everything below.
 */
const layers: HTMLDialogElement[] = [];

onAppCoverChange(() => {
  for (const dialog of layers) {
    if (isAppCovered()) dialog.close();
    else dialog.showModal();
  }
});

/**
 * The dialog or page on top at the first tap of a double tap. If something else is on top at the second tap, that tap
 * is ignored, because the user didn't mean to press anything there.
 */
let topAtFirstTap: HTMLDialogElement | string | undefined;

const blockSecondTapOnNewLayer = (event: MouseEvent) => {
  const top = layers.at(-1) ?? location.pathname;
  if (event.detail < 2) topAtFirstTap = top;
  else if (topAtFirstTap !== top) event.stopImmediatePropagation();
};
document.addEventListener('click', blockSecondTapOnNewLayer, { capture: true });

/**
 * Layers that are to be closed. That happens slightly later, because React ignores focus events while it removes the
 * layer's content.
 */
let closingLayers: { dialog: HTMLDialogElement; focusedBefore: Element | null }[] = [];

/**
 * The button that opened the dialog is often disabled until React renders it again. So this tries again in the next
 * frames.
 */
function restoreFocus(element: Element | null, triesLeft = 10): void {
  if (!(element instanceof HTMLElement) || document.activeElement !== document.body) return;
  element.focus();
  if (triesLeft > 0) requestAnimationFrame(() => restoreFocus(element, triesLeft - 1));
}

function closeLayers(): void {
  for (const { dialog, focusedBefore } of closingLayers) {
    dialog.close();
    dialog.remove();
    restoreFocus(focusedBefore);
    // Browsers restore the focus of a text field without the cursor, and typing would have no effect. Focusing it again
    // corrects that.
    const field = document.activeElement;
    if (field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement) {
      field.blur();
      field.focus();
    }
  }
  closingLayers = [];
}

/** Shows the dialog above all others. The returned function closes it. */
export function addLayer(dialog: HTMLDialogElement, requestClose: () => void): () => void {
  closeLayers();
  const focusedBefore = document.activeElement;
  dialog.classList.add('layer');
  dialog.addEventListener('cancel', (event) => {
    // Canceling a file input inside the dialog also sends this event, which bubbles up to the dialog.
    if (event.target !== dialog) return;
    event.preventDefault();
    requestClose();
  });
  dialog.addEventListener('close', () => {
    // If Escape is pressed twice, the browser closes the dialog without a "cancel" event. It is opened again, because
    // only the code that opened it may close it.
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
    closingLayers.push({ dialog, focusedBefore });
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
  /* The overlay slides up, its background only fades in. */
  .layer-slide { animation: layer-fade 0.2s ease-out; }
  .layer-slide [aria-modal] { animation: layer-slide 0.25s ease-out; }
}
@keyframes layer-fade { from { opacity: 0; } }
@keyframes layer-slide { from { transform: translateY(100%); } }
`;
document.head.append(style);
