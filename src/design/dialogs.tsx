import type { ReactNode } from 'react';
import { StyleSheet, View, type ViewProps } from 'react-native';
import { Overlay } from '@/src/platform/Overlay';
import { AccessiblePressable } from './AccessiblePressable';
import { useMobileStyles } from './appearance';
import { FigmaButton } from './FigmaButton';
import { figmaShadow } from './figmaShadow';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';
import { figmaType, paperShape } from './tokens';

interface ConfirmDialogProps {
  visible: boolean;
  title: string;
  body: string;
  cancelLabel: string;
  confirmLabel: string;
  onCancel: () => void;
  onConfirm: () => void;
  /** The step is under way. */
  busy?: boolean;
  /** The step was tried in vain, and the body says so. */
  failed?: boolean;
}

/** Asks before a step. It stays until the caller sets `visible` to false. */
export function ConfirmDialog({
  visible,
  title,
  body,
  cancelLabel,
  confirmLabel,
  onCancel,
  onConfirm,
  busy = false,
  failed = false,
}: ConfirmDialogProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <DialogCard visible={visible} closeLabel={cancelLabel} onClose={onCancel}>
      <TandryText accessibilityRole="header" style={styles.question}>
        {title}
      </TandryText>
      <TandryText accessibilityLiveRegion="polite" style={[styles.explanation, failed && styles.failure]}>
        {body}
      </TandryText>
      <View style={styles.answers}>
        <FigmaButton label={cancelLabel} variant="text" size="medium" onPress={onCancel} />
        <FigmaButton label={confirmLabel} size="medium" busy={busy} onPress={onConfirm} />
      </View>
    </DialogCard>
  );
}

interface AlertDialogProps {
  visible: boolean;
  title: string;
  body: string;
  actionLabel: string;
  onClose: () => void;
}

/** Tells something that must be read now. It stays until the caller sets `visible` to false. */
export function AlertDialog({ visible, title, body, actionLabel, onClose }: AlertDialogProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <DialogCard
      visible={visible}
      closeLabel={actionLabel}
      onClose={onClose}
      accessibilityRole="alert"
      accessibilityLiveRegion="assertive"
      style={styles.centred}
    >
      <TandryText accessibilityRole="header" style={styles.announcement}>
        {title}
      </TandryText>
      <TandryText style={styles.message}>{body}</TandryText>
      <FigmaButton label={actionLabel} size="medium" onPress={onClose} style={styles.understood} />
    </DialogCard>
  );
}

interface DialogCardProps extends ViewProps {
  visible: boolean;
  closeLabel: string;
  onClose: () => void;
  children: ReactNode;
}

function DialogCard({ visible, closeLabel, onClose, style, children, ...props }: DialogCardProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <Overlay visible={visible} onRequestClose={onClose} animation="fade">
      <View style={styles.screen}>
        {/* The card comes first for keyboards and screen readers, the backdrop lies beneath it. */}
        <View aria-modal {...props} style={[styles.card, style]}>
          {children}
        </View>
        <AccessiblePressable
          accessibilityLabel={closeLabel}
          tabIndex={-1}
          onPress={onClose}
          style={styles.backdrop}
        />
      </View>
    </Overlay>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    screen: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 24 },
    backdrop: { ...StyleSheet.absoluteFill, backgroundColor: colors.overlay },
    card: {
      zIndex: 1,
      width: '100%',
      maxWidth: 300,
      padding: 24,
      gap: 8,
      borderRadius: paperShape.sheet,
      backgroundColor: colors.paper,
      ...figmaShadow('paper'),
    },
    centred: { alignItems: 'center' },
    question: { ...figmaType.titleSection, color: colors.text },
    explanation: { ...figmaType.bodySmall, color: colors.muted },
    failure: { color: colors.expense },
    answers: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end', gap: 8, marginTop: 8 },
    announcement: { ...figmaType.titleSection, color: colors.primary, textAlign: 'center' },
    message: { ...figmaType.bodySmall, color: colors.text, textAlign: 'center' },
    understood: { minWidth: 132, marginTop: 4 },
  });
