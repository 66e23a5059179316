import { type ReactNode, useState } from 'react';
import { BackHandler, Modal } from 'react-native';
import { useAppCovered } from './appCovered';

export type OverlayProps = {
  visible: boolean;
  /** Called when the user presses the back button or the Escape key. */
  onRequestClose: () => void;
  animation?: 'none' | 'fade' | 'slide';
  children: ReactNode;
};

/** Shows its content on top of the whole app. */
export function Overlay({ visible, ...props }: OverlayProps) {
  return visible ? <OverlayContent {...props} /> : null;
}

function OverlayContent({ onRequestClose, animation = 'none', children }: Omit<OverlayProps, 'visible'>) {
  const isCovered = useAppCovered();
  // The overlay stays hidden while the lock screen is shown.
  const [isOpen, setIsOpen] = useState(!isCovered);
  if (!isOpen && !isCovered) setIsOpen(true);
  return isOpen ? (
    <TransparentModal onRequestClose={onRequestClose} animationType={animation}>
      {children}
    </TransparentModal>
  ) : null;
}

/** Covers the whole app, for example with the lock screen. */
export function AppCover({ children }: { children: ReactNode }) {
  return <TransparentModal onRequestClose={() => BackHandler.exitApp()}>{children}</TransparentModal>;
}

const TransparentModal = (
  props: Pick<OverlayProps, 'onRequestClose' | 'children'> & { animationType?: 'none' | 'fade' | 'slide' },
) => <Modal visible transparent statusBarTranslucent navigationBarTranslucent {...props} />;
