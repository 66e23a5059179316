/*
 * Two modal dialogs, one that asks for a decision and one with a single button, built on the same
 * card. Neither keeps its own visibility: they only report presses, and the parent closes them by
 * setting `visible` to false. `DialogCard` sends presses on the backdrop and the overlay's close
 * request to one `onClose`, which means cancelling in `ConfirmDialog` and the button's own action
 * in `AlertDialog`.
 */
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
  /**
   * Also the accessible name of the backdrop, because pressing it cancels too.
   */
  cancelLabel: string;
  confirmLabel: string;
  /**
   * Called by the cancel button, the backdrop and the overlay's close request. `busy` doesn't hold
   * it back, so the caller must expect it while the action is running.
   */
  onCancel: () => void;
  /**
   * Doesn't close the dialog, so the parent can keep it open to show progress or an error.
   */
  onConfirm: () => void;
  /** True while the confirmed action is running. */
  busy?: boolean;
  /** True if the confirmed action has failed. `body` must then be the error message. */
  hasActionFailed?: boolean;
}

/** A dialog that asks for confirmation. It stays open until `visible` is false. */
export function ConfirmDialog({
  visible,
  title,
  body,
  cancelLabel,
  confirmLabel,
  onCancel,
  onConfirm,
  busy = false,
  hasActionFailed = false,
}: ConfirmDialogProps) {
  const { styles } = useMobileStyles(makeStyles);
  // The body is a polite live region: when an error message replaces the question, screen readers
  // announce it without interrupting the current speech.
  return (
    <DialogCard visible={visible} closeLabel={cancelLabel} onClose={onCancel}>
      <TandryText accessibilityRole="header" style={styles.dialogTitle}>
        {title}
      </TandryText>
      <TandryText
        accessibilityLiveRegion="polite"
        style={[styles.dialogBody, hasActionFailed && styles.errorText]}
      >
        {body}
      </TandryText>
      <View style={styles.buttons}>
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

/** A dialog that shows an important message. It stays open until `visible` is false. */
export function AlertDialog({ visible, title, body, actionLabel, onClose }: AlertDialogProps) {
  const { styles } = useMobileStyles(makeStyles);
  // The role and the assertive live region pass through `DialogCard` to the card itself, so the
  // announcement covers the title and the body.
  return (
    <DialogCard
      visible={visible}
      closeLabel={actionLabel}
      onClose={onClose}
      accessibilityRole="alert"
      accessibilityLiveRegion="assertive"
      style={styles.centered}
    >
      <TandryText accessibilityRole="header" style={styles.alertTitle}>
        {title}
      </TandryText>
      <TandryText style={styles.alertBody}>{body}</TandryText>
      <FigmaButton label={actionLabel} size="medium" onPress={onClose} style={styles.closeButton} />
    </DialogCard>
  );
}

/**
 * The inherited view props apply to the card, not to the full-screen container around it.
 */
interface DialogCardProps extends ViewProps {
  visible: boolean;
  closeLabel: string;
  onClose: () => void;
  children: ReactNode;
}

/**
 * `props` comes after `aria-modal`, so a caller could override that attribute, and `style` is
 * merged over the card's own style. The backdrop has a `tabIndex` of -1, which keeps it out of the
 * keyboard's tab order.
 */
function DialogCard({ visible, closeLabel, onClose, style, children, ...props }: DialogCardProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <Overlay visible={visible} onRequestClose={onClose} animation="fade">
      <View style={styles.screen}>
        {/* Screen readers read the dialog first, because it comes before the background. */}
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

/**
 * The backdrop fills the screen and is rendered after the card. The card's `zIndex` keeps it on
 * top; without it, the backdrop would cover the card and catch its presses.
 */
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
    centered: { alignItems: 'center' },
    dialogTitle: { ...figmaType.titleSection, color: colors.text },
    dialogBody: { ...figmaType.bodySmall, color: colors.muted },
    errorText: { color: colors.expense },
    buttons: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end', gap: 8, marginTop: 8 },
    alertTitle: { ...figmaType.titleSection, color: colors.primary, textAlign: 'center' },
    alertBody: { ...figmaType.bodySmall, color: colors.text, textAlign: 'center' },
    closeButton: { minWidth: 132, marginTop: 4 },
  });
