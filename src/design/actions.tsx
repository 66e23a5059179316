/*
 * Draws two labelled buttons, one filled and one outlined. Both take their colors from the current
 * theme through the shared `makeStyles` factory and pass the press on to the caller's `onPress`.
 * They keep no state of their own, so the caller decides when a button is busy or disabled.
 */
import { ActivityIndicator, StyleSheet } from 'react-native';
import { useTranslation } from '@/src/i18n/translator';
import { AccessiblePressable } from './AccessiblePressable';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';
import { paperControl, paperShape } from './tokens';

interface PrimaryActionProps {
  label: string;
  onPress: () => void;
  /** Work is under way: a spinner, and no second press. */
  busy?: boolean;
  disabled?: boolean;
}

/** The one thing to do on a form or sheet: save, create, reload. */
export function PrimaryAction({ label, onPress, busy = false, disabled = false }: PrimaryActionProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  // Busy blocks presses just as disabled does, so a caller needs to set only one of them.
  // Assistive technology can still tell them apart, because `busy` also goes into the
  // accessibility state. In the style list the resting style comes last, so its background
  // replaces the pressed one.
  const resting = busy || disabled;
  return (
    <AccessiblePressable
      onPress={onPress}
      disabled={resting}
      accessibilityState={{ busy }}
      style={({ pressed }) => [
        styles.primary,
        pressed && styles.primaryPressed,
        resting && styles.primaryResting,
      ]}
    >
      {busy ? (
        <ActivityIndicator size="small" color={colors.disabledText} accessibilityLabel={t('Đang xử lý')} />
      ) : null}
      <TandryText style={[styles.primaryLabel, resting && styles.restingLabel]}>{label}</TandryText>
    </AccessiblePressable>
  );
}

interface DangerActionProps {
  label: string;
  onPress: () => void;
  /**
   * This button has no busy state, so a caller that must block a second press sets this while the
   * step runs.
   */
  disabled?: boolean;
}

/** Archives or deletes; whoever uses it asks before the step. */
export function DangerAction({ label, onPress, disabled = false }: DangerActionProps) {
  const { styles } = useMobileStyles(makeStyles);
  // A long label stays on one line and may shrink to 85 percent, from size 15 to 12.75, before it
  // is cut off.
  return (
    <AccessiblePressable onPress={onPress} disabled={disabled} style={styles.danger}>
      <TandryText numberOfLines={1} adjustsFontSizeToFit minimumFontScale={0.85} style={styles.dangerLabel}>
        {label}
      </TandryText>
    </AccessiblePressable>
  );
}

/**
 * Must stay outside the components, because the style cache uses the function itself as its key.
 * Both buttons pass this factory and therefore share one style sheet per palette.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    primary: {
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'center',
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
    primaryLabel: {
      flexShrink: 1,
      color: colors.onPrimary,
      fontSize: 14,
      lineHeight: 20,
      fontWeight: '800',
      textAlign: 'center',
    },
    restingLabel: { color: colors.disabledText },
    danger: {
      alignItems: 'center',
      justifyContent: 'center',
      minHeight: paperControl.height,
      marginTop: 10,
      paddingHorizontal: 24,
      borderRadius: paperShape.button,
      borderWidth: 1,
      borderColor: colors.danger,
    },
    dangerLabel: { color: colors.danger, fontSize: 15, lineHeight: 20, fontWeight: '700' },
  });
