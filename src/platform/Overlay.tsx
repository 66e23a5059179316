import { type ReactNode, useState } from 'react';
import { BackHandler, Modal } from 'react-native';
import { useAppCovered } from './appCovered';

export type OverlayProps = {
  visible: boolean;
  /** Called when the user presses the back button or Escape. The overlay stays open until `visible` is false. */
  onRequestClose: () => void;
  animation?: 'none' | 'fade' | 'slide';
  children: ReactNode;
};

/** Shows its children above the whole app, on a transparent background. */
export function Overlay({ visible, ...props }: OverlayProps) {
  return visible ? <OverlayContent {...props} /> : null;
}

function OverlayContent({ onRequestClose, animation = 'none', children }: Omit<OverlayProps, 'visible'>) {
  const isCovered = useAppCovered();
  // The newest window is on top. So an overlay that would open above the lock screen waits until the app is uncovered.
  const [isOpen, setIsOpen] = useState(!isCovered);
  if (!isOpen && !isCovered) setIsOpen(true);
  return isOpen ? (
    <TransparentModal onRequestClose={onRequestClose} animationType={animation}>
      {children}
    </TransparentModal>
  ) : null;
}

/**
 * Covers the app, for example with the lock screen. It is a window of its own, because Android would keep showing open
 * overlays above an ordinary view. The back button closes the app.
 */
export function AppCover({ children }: { children: ReactNode }) {
  return <TransparentModal onRequestClose={() => BackHandler.exitApp()}>{children}</TransparentModal>;
}

const TransparentModal = (
  props: Pick<OverlayProps, 'onRequestClose' | 'children'> & { animationType?: 'none' | 'fade' | 'slide' },
) => <Modal visible transparent statusBarTranslucent navigationBarTranslucent {...props} />;
