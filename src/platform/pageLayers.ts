import { isAppCovered, onAppCoverChange } from './appCovered';
import { onBackButton } from './device';

/** The overlays and dialogs that are open above the page. The last one is on top. */
const openDialogs: HTMLDialogElement[] = [];

onAppCoverChange(() => {
  for (const dialog of openDialogs) {
    if (isAppCovered()) dialog.close();
    else dialog.showModal();
  }
});

/**
 * The dialog or page that was open at the first tap of a double tap. If another one is open at the second tap, that tap
 * is ignored.
 */
let topLayerAtFirstTap: HTMLDialogElement | string | undefined;

const blockSecondTapOnNewLayer = (event: MouseEvent) => {
  const topLayer = openDialogs.at(-1) ?? location.pathname;
  if (event.detail < 2) topLayerAtFirstTap = topLayer;
  else if (topLayerAtFirstTap !== topLayer) event.stopImmediatePropagation();
};
document.addEventListener('click', blockSecondTapOnNewLayer, { capture: true });

/**
 * Dialogs that close as soon as React has removed their content. If they closed earlier, React would ignore focus
 * events.
 */
let closingLayers: { dialog: HTMLDialogElement; previouslyFocusedElement: Element | null }[] = [];

/**
 * Moves the focus back to the element that opened the dialog. Tries several times, because the element may still be
 * disabled.
 */
function restoreFocus(element: Element | null, triesLeft = 10): void {
  if (!(element instanceof HTMLElement) || document.activeElement !== document.body) return;
  element.focus();
  if (triesLeft > 0) requestAnimationFrame(() => restoreFocus(element, triesLeft - 1));
}

function closeLayers(): void {
  for (const { dialog, previouslyFocusedElement } of closingLayers) {
    dialog.close();
    dialog.remove();
    restoreFocus(previouslyFocusedElement);
    // Focuses the text field again, because browsers restore the focus without a text cursor.
    const focusedElement = document.activeElement;
    if (focusedElement instanceof HTMLInputElement || focusedElement instanceof HTMLTextAreaElement) {
      focusedElement.blur();
      focusedElement.focus();
    }
  }
  closingLayers = [];
}

/** Shows the dialog above all others. The returned function closes it. */
export function addLayer(dialog: HTMLDialogElement, requestClose: () => void): () => void {
  closeLayers();
  const previouslyFocusedElement = document.activeElement;
  dialog.classList.add('layer');
  dialog.addEventListener('cancel', (event) => {
    // Ignores the "cancel" event of a file input inside the dialog.
    if (event.target !== dialog) return;
    event.preventDefault();
    requestClose();
  });
  dialog.addEventListener('close', () => {
    // Opens the dialog again if the browser closed it. Browsers do this when the user presses Escape twice.
    if (openDialogs.includes(dialog) && !dialog.open && !isAppCovered()) dialog.showModal();
  });
  const removeBackListener = onBackButton(() => {
    requestClose();
    return true;
  });
  document.body.append(dialog);
  openDialogs.push(dialog);
  if (!isAppCovered()) dialog.showModal();

  return () => {
    openDialogs.splice(openDialogs.indexOf(dialog), 1);
    removeBackListener();
    closingLayers.push({ dialog, previouslyFocusedElement });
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
