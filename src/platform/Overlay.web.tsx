import { type ReactNode, useEffectEvent, useId, useLayoutEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import type { OverlayProps } from './Overlay';
import { addLayer } from './pageLayers';

export function Overlay({ visible, onRequestClose, animation = 'none', children }: OverlayProps) {
  const [layer, setLayer] = useState<HTMLDialogElement | null>(null);
  const requestClose = useEffectEvent(onRequestClose);
  const animationClass = useEffectEvent(() => `layer-${animation}`);

  useLayoutEffect(() => {
    if (!visible) return;
    const dialog = document.createElement('dialog');
    dialog.className = animationClass();
    const remove = addLayer(dialog, () => requestClose());
    setLayer(dialog);
    return () => {
      remove();
      setLayer(null);
    };
  }, [visible]);

  // Labels the dialog with its heading. Runs after each render, because the heading can change.
  const titleId = useId();
  useLayoutEffect(() => {
    const title = layer?.querySelector('h1, h2, [role="heading"]');
    if (!layer || !title) return;
    title.id ||= titleId;
    layer.setAttribute('aria-labelledby', title.id);
  });

  return layer && createPortal(children, layer);
}

/** Needs no window of its own, because all dialogs are closed while the app is covered. */
export const AppCover = ({ children }: { children: ReactNode }) => <>{children}</>;
