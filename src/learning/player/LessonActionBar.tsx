/*
 * Draws the main button and, if both its label and handler are given, a text button below it.
 * Without the second button, an invisible placeholder takes its place in the layout. The parent
 * decides what the buttons do and when they are blocked.
 */
import { type GestureResponderEvent, StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import type { MobileColors } from '@/src/design/palettes';
import { paperControl, paperSpace } from '@/src/design/tokens';

interface LessonActionBarProps {
  primaryLabel: string;
  /**
   * Affects the main button alone; the second button stays usable, for example to leave a question
   * unanswered.
   */
  primaryDisabled?: boolean;
  /**
   * Passed to the main button as its busy state, and also disables the second button so that no
   * other action starts meanwhile.
   */
  busy?: boolean;
  onPrimary: (press?: GestureResponderEvent) => void;
  secondaryLabel?: string;
  onSecondary?: (press?: GestureResponderEvent) => void;
}

/** The buttons at the bottom of the screen: a main button, and an optional text button below it. */
export function LessonActionBar({
  primaryLabel,
  primaryDisabled = false,
  busy = false,
  onPrimary,
  secondaryLabel,
  onSecondary,
}: LessonActionBarProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.bar}>
      <FigmaButton
        fullWidth
        label={primaryLabel}
        disabled={primaryDisabled}
        busy={busy}
        onPress={onPrimary}
      />
      {secondaryLabel && onSecondary ? (
        <FigmaButton
          variant="text"
          size="medium"
          label={secondaryLabel}
          disabled={busy}
          onPress={onSecondary}
        />
      ) : (
        <View aria-hidden style={styles.placeholder} />
      )}
    </View>
  );
}

/**
 * The placeholder's minimum height reserves room for the compact text button, so the main button
 * shifts less when that button comes or goes.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    bar: {
      alignItems: 'center',
      gap: 4,
      width: '100%',
      maxWidth: 720,
      alignSelf: 'center',
      paddingTop: 12,
      paddingHorizontal: paperSpace.screen,
      backgroundColor: colors.canvas,
    },
    placeholder: { minHeight: paperControl.compactHeight },
  });
