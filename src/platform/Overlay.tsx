import { type ReactNode, useState } from 'react';
import { BackHandler, Modal } from 'react-native';
import { useAppCovered } from './appCovered';

export type OverlayProps = {
  visible: boolean;
  /** The back button or Escape was pressed. The overlay stays until `visible` says otherwise. */
  onRequestClose: () => void;
  animation?: 'none' | 'fade' | 'slide';
  children: ReactNode;
};

/** The one way to draw above the app: full screen and transparent. */
export function Overlay({ visible, ...sheet }: OverlayProps) {
  return visible ? <Sheet {...sheet} /> : null;
}

function Sheet({ onRequestClose, animation = 'none', children }: Omit<OverlayProps, 'visible'>) {
  const covered = useAppCovered();
  // The window that opens last lies on top: one that would open above a covered app waits.
  const [open, setOpen] = useState(!covered);
  if (!open && !covered) setOpen(true);
  return open ? (
    <Window onRequestClose={onRequestClose} animationType={animation}>
      {children}
    </Window>
  ) : null;
}

/**
 * What a covered app shows instead, above all sheets that are open: Android keeps their windows in sight, whatever
 * becomes of the page behind them. The back button leaves the app.
 */
export function Cover({ children }: { children: ReactNode }) {
  return <Window onRequestClose={() => BackHandler.exitApp()}>{children}</Window>;
}

const Window = (
  props: Pick<OverlayProps, 'onRequestClose' | 'children'> & { animationType?: 'none' | 'fade' | 'slide' },
) => <Modal visible transparent statusBarTranslucent navigationBarTranslucent {...props} />;
