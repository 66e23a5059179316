/*
 * Defines the two prominent buttons of the app as styled versions of `LabelButton`: a filled one
 * for the main action and an outlined one for dangerous actions. Both leave the press handling and
 * the label to `LabelButton` and choose only colors, sizes and spacing from the current theme.
 */
import { StyleSheet } from 'react-native';
import { useTranslation } from '@/src/i18n/translator';
import { useMobileStyles } from './appearance';
import { LabelButton } from './LabelButton';
import type { MobileColors } from './palettes';
import { paperControl, paperShape } from './tokens';

interface PrimaryActionProps {
  label: string;
  onPress: () => void;
  /** Shows a spinner and disables the button. */
  busy?: boolean;
  disabled?: boolean;
  /** Reduces the font size of a long label so that it fits on one line. */
  singleLine?: boolean;
}

/** The main button of a form or sheet, for example to save. */
export function PrimaryAction({
  label,
  onPress,
  busy = false,
  disabled = false,
  singleLine = false,
}: PrimaryActionProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  // Used only for the colors. `busy` and `disabled` are passed on separately, because a busy
  // button also needs its spinner and the `busyLabel` text.
  const isInactive = busy || disabled;
  // The inactive style comes last, so its background wins over the pressed one if both apply.
  return (
    <LabelButton
      label={label}
      labelStyle={styles.primaryLabel}
      singleLine={singleLine}
      textColor={isInactive ? colors.disabledText : colors.onPrimary}
      busy={busy}
      busyLabel={t('Đang xử lý')}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.primary,
        pressed && styles.primaryPressed,
        isInactive && styles.primaryInactive,
      ]}
    />
  );
}

interface DangerActionProps {
  label: string;
  onPress: () => void;
  /**
   * Passed on to `LabelButton`. The colors set here stay the same when the button is disabled.
   */
  disabled?: boolean;
}

/** A button that archives or deletes something. The caller must ask for confirmation. */
export function DangerAction({ label, onPress, disabled = false }: DangerActionProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  // The label always stays on one line, unlike in `PrimaryAction`, where the caller decides.
  return (
    <LabelButton
      label={label}
      labelStyle={styles.dangerLabel}
      singleLine
      textColor={colors.danger}
      disabled={disabled}
      onPress={onPress}
      style={styles.danger}
    />
  );
}

/**
 * `danger` sets no background, only a border in the same color as its label. Both buttons use a
 * minimum height instead of a fixed one, so they can grow with a longer or larger label.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    primary: {
      gap: 10,
      minHeight: paperControl.height,
      marginTop: 12,
      paddingVertical: 10,
      paddingHorizontal: 24,
      borderRadius: 26,
      borderWidth: 1,
      borderColor: colors.primaryOutline,
      backgroundColor: colors.primary,
    },
    primaryPressed: { backgroundColor: colors.primaryPressed },
    primaryInactive: { backgroundColor: colors.disabledSurface, borderColor: colors.controlBorder },
    primaryLabel: { fontSize: 14, lineHeight: 20, fontWeight: '800' },
    danger: {
      minHeight: paperControl.height,
      marginTop: 10,
      paddingHorizontal: 24,
      borderRadius: paperShape.button,
      borderWidth: 1,
      borderColor: colors.danger,
    },
    dangerLabel: { fontSize: 15, lineHeight: 20, fontWeight: '700' },
  });
