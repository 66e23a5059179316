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
  // While the lock screen is shown, the overlay doesn't open. Otherwise, it would be above the lock screen.
  const [isOpen, setIsOpen] = useState(!isCovered);
  if (!isOpen && !isCovered) setIsOpen(true);
  return isOpen ? (
    <TransparentModal onRequestClose={onRequestClose} animationType={animation}>
      {children}
    </TransparentModal>
  ) : null;
}

/** Covers the whole app and its open overlays, for example with the lock screen. The back button closes the app. */
export function AppCover({ children }: { children: ReactNode }) {
  return <TransparentModal onRequestClose={() => BackHandler.exitApp()}>{children}</TransparentModal>;
}

const TransparentModal = (
  props: Pick<OverlayProps, 'onRequestClose' | 'children'> & { animationType?: 'none' | 'fade' | 'slide' },
) => <Modal visible transparent statusBarTranslucent navigationBarTranslucent {...props} />;
