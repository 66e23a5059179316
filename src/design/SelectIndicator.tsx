/*
 * Draws a small mark for a selected or unselected row, filled with a check when selected and
 * outlined when not. It only displays `checked` and handles no presses, so the row around it must
 * do that and also tell screen readers the state.
 */
import { StyleSheet, View } from 'react-native';
import { AppIcon } from './AppIcon';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';

/** A check mark that shows whether a row is selected. Screen readers ignore it. */
export function SelectIndicator({ checked, shape = 'circle' }: { checked: boolean; shape?: string }) {
  // Any `shape` other than `circle` gives the rounded square.
  const { colors, styles } = useMobileStyles(makeStyles);
  return (
    <View
      aria-hidden
      style={[
        styles.mark,
        shape === 'circle' ? styles.round : styles.square,
        checked ? styles.checked : styles.unchecked,
      ]}
    >
      {checked ? <AppIcon name="check" size={13} color={colors.onPrimary} /> : null}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    mark: { width: 22, height: 22, alignItems: 'center', justifyContent: 'center' },
    round: { borderRadius: 11 },
    square: { borderRadius: 7 },
    checked: { backgroundColor: colors.primary },
    unchecked: { borderWidth: 1.5, borderColor: colors.border },
  });
