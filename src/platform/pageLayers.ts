import { isAppCovered, onAppCoverChange } from './appCovered';
import { onBackButton } from './device';

/** All open dialogs. The last one is on top. */
const openDialogs: HTMLDialogElement[] = [];

onAppCoverChange(() => {
  for (const dialog of openDialogs) {
    if (isAppCovered()) dialog.close();
    else dialog.showModal();
  }
});

/** The dialog or page that the user tapped first. A second tap is ignored if another one has opened. */
let topLayerAtFirstTap: HTMLDialogElement | string | undefined;

const blockSecondTapOnNewLayer = (event: MouseEvent) => {
  const topLayer = openDialogs.at(-1) ?? location.pathname;
  if (event.detail < 2) topLayerAtFirstTap = topLayer;
  else if (topLayerAtFirstTap !== topLayer) event.stopImmediatePropagation();
};
document.addEventListener('click', blockSecondTapOnNewLayer, { capture: true });

/** Dialogs that will be closed soon. */
let closingLayers: { dialog: HTMLDialogElement; previouslyFocusedElement: Element | null }[] = [];

/** Moves the focus back to the button that opened the dialog. */
function restoreFocus(element: Element | null, triesLeft = 10): void {
  if (!(element instanceof HTMLElement) || document.activeElement !== document.body) return;
  element.focus();
  if (triesLeft > 0) requestAnimationFrame(() => restoreFocus(element, triesLeft - 1));
}

function closeRemovedDialogs(): void {
  for (const { dialog, previouslyFocusedElement } of closingLayers) {
    dialog.close();
    dialog.remove();
    restoreFocus(previouslyFocusedElement);
    // Focuses the text field again, because its text cursor may be missing.
    const focusedElement = document.activeElement;
    if (focusedElement instanceof HTMLInputElement || focusedElement instanceof HTMLTextAreaElement) {
      focusedElement.blur();
      focusedElement.focus();
    }
  }
  closingLayers = [];
}

/** Shows a dialog on top of all others. Returns a function that closes it. */
export function addLayer(dialog: HTMLDialogElement, requestClose: () => void): () => void {
  closeRemovedDialogs();
  const previouslyFocusedElement = document.activeElement;
  dialog.classList.add('layer');
  dialog.addEventListener('cancel', (event) => {
    // Ignores "cancel" events from elements inside the dialog.
    if (event.target !== dialog) return;
    event.preventDefault();
    requestClose();
  });
  dialog.addEventListener('close', () => {
    // Browsers close a dialog if the user presses Escape twice. This opens it again.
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
    queueMicrotask(closeRemovedDialogs);
  };
}

const layerStyleElement = document.createElement('style');
layerStyleElement.textContent = `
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
document.head.append(layerStyleElement);
