import { type ReactNode, useEffectEvent, useId, useLayoutEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import type { OverlayProps } from './Overlay';
import { addLayer } from './pageLayers';

export function Overlay({ visible, onRequestClose, animation = 'none', children }: OverlayProps) {
  const [layer, setLayer] = useState<HTMLDialogElement | null>(null);
  const requestClose = useEffectEvent(onRequestClose);
  const getAnimationClass = useEffectEvent(() => `layer-${animation}`);

  useLayoutEffect(() => {
    if (!visible) return;
    const dialog = document.createElement('dialog');
    dialog.className = getAnimationClass();
    const removeLayer = addLayer(dialog, () => requestClose());
    setLayer(dialog);
    return () => {
      removeLayer();
      setLayer(null);
    };
  }, [visible]);

  // Screen readers use the dialog's heading as its name.
  const titleId = useId();
  useLayoutEffect(() => {
    const title = layer?.querySelector('h1, h2, [role="heading"]');
    if (!layer || !title) return;
    title.id ||= titleId;
    layer.setAttribute('aria-labelledby', title.id);
  });

  return layer && createPortal(children, layer);
}

/** Covers the whole app, for example with the lock screen. */
export const AppCover = ({ children }: { children: ReactNode }) => <>{children}</>;
