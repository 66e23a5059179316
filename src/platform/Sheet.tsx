import type { ReactNode } from 'react';
import { Modal, StyleSheet, View } from 'react-native';
import { useCovered } from './cover';

export type OverlayProps = {
  visible: boolean;
  /** The back button or Escape was pressed. The overlay stays until `visible` says otherwise. */
  onRequestClose: () => void;
  animation?: 'none' | 'fade' | 'slide';
  children: ReactNode;
};

/** The one way to draw above the app: full screen and transparent. */
export function Overlay({ visible, onRequestClose, animation = 'none', children }: OverlayProps) {
  const covered = useCovered();
  if (!visible) return null;
  return (
    // Not displayed, the modal's window goes away while its content keeps its state.
    <View style={[styles.place, covered && styles.covered]}>
      <Modal
        visible
        transparent
        statusBarTranslucent
        navigationBarTranslucent
        animationType={animation}
        onRequestClose={onRequestClose}
      >
        {children}
      </Modal>
    </View>
  );
}

const styles = StyleSheet.create({
  place: { position: 'absolute' },
  covered: { display: 'none' },
});
