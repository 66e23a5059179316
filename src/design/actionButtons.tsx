import { StyleSheet } from 'react-native';
import { useTranslation } from '@/src/i18n/translator';
import { useMobileStyles } from './appearance';
import { LabelButton } from './LabelButton';
import type { MobileColors } from './palettes';
import { paperControl, paperShape } from './tokens';

interface PrimaryActionProps {
  label: string;
  onPress: () => void;
  /** Work is under way: a spinner, and no second press. */
  busy?: boolean;
  disabled?: boolean;
  /** A long label gets a little smaller rather than take a second line. */
  oneLine?: boolean;
}

/** The one thing to do on a form or sheet: save, create, reload. */
export function PrimaryAction({
  label,
  onPress,
  busy = false,
  disabled = false,
  oneLine = false,
}: PrimaryActionProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  const resting = busy || disabled;
  return (
    <LabelButton
      label={label}
      labelStyle={styles.primaryLabel}
      oneLine={oneLine}
      ink={resting ? colors.disabledText : colors.onPrimary}
      busy={busy}
      busyLabel={t('Đang xử lý')}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.primary,
        pressed && styles.primaryPressed,
        resting && styles.primaryResting,
      ]}
    />
  );
}

interface DangerActionProps {
  label: string;
  onPress: () => void;
  disabled?: boolean;
}

/** Archives or deletes; whoever uses it asks before the step. */
export function DangerAction({ label, onPress, disabled = false }: DangerActionProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  return (
    <LabelButton
      label={label}
      labelStyle={styles.dangerLabel}
      oneLine
      ink={colors.danger}
      disabled={disabled}
      onPress={onPress}
      style={styles.danger}
    />
  );
}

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
    primaryResting: { backgroundColor: colors.disabledSurface, borderColor: colors.controlBorder },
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
