/*
 * Shows a setting as a full-width row with an animated switch at its end. `SwitchRow` handles the
 * press and the accessibility state, and `Switch` only draws the position it is given. The value
 * belongs to the parent: a press reports the opposite value, and the thumb moves once the parent
 * passes it back.
 */
import { type ComponentProps, useEffect, useState } from 'react';
import { Animated, Platform, StyleSheet, View } from 'react-native';
import { AccessiblePressable } from './AccessiblePressable';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';
import { FieldRow } from './settingsComponents';

interface SwitchRowProps extends Pick<ComponentProps<typeof FieldRow>, 'icon' | 'title' | 'meta'> {
  accessibilityLabel: string;
  value: boolean;
  /**
   * Receives the requested value, not the current one. If the parent doesn't update `value`, the
   * switch stays where it is.
   */
  onValueChange: (value: boolean) => void;
  disabled?: boolean;
}

/** A setting that can be turned on or off. The whole row can be pressed. */
export function SwitchRow({
  accessibilityLabel,
  value,
  onValueChange,
  disabled = false,
  ...row
}: SwitchRowProps) {
  return (
    <AccessiblePressable
      accessibilityRole="switch"
      accessibilityLabel={accessibilityLabel}
      accessibilityState={{ checked: value }}
      disabled={disabled}
      onPress={() => onValueChange(!value)}
    >
      <FieldRow {...row} trailing={<Switch isOn={value} />} />
    </AccessiblePressable>
  );
}

/**
 * The free space in the track: 46 wide, minus borders of 1 and padding of 2 on both sides, leaves
 * 40, and the thumb takes 20 of that. Change it together with those sizes.
 */
const thumbOffsetWhenOn = 20;

/** Draws a switch. The element around it must handle presses. */
export function Switch({ isOn }: { isOn: boolean }) {
  const { styles } = useMobileStyles(makeStyles);
  const targetOffset = isOn ? thumbOffsetWhenOn : 0;
  // Starts at the position for the first `isOn`, so a switch that is already on doesn't slide when
  // it appears.
  const [offset] = useState(() => new Animated.Value(targetOffset));
  // Runs again only when the target changes. The track color switches at once, while the thumb
  // takes 120 ms.
  useEffect(() => {
    Animated.timing(offset, {
      toValue: targetOffset,
      duration: 120,
      useNativeDriver: Platform.OS !== 'web',
    }).start();
  }, [offset, targetOffset]);
  return (
    <View style={[styles.track, isOn && styles.trackOn]}>
      <Animated.View style={[styles.thumb, { transform: [{ translateX: offset }] }]} />
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    track: {
      width: 46,
      height: 26,
      justifyContent: 'center',
      paddingHorizontal: 2,
      borderRadius: 13,
      borderWidth: 1,
      borderColor: colors.controlBorder,
      backgroundColor: colors.line,
    },
    trackOn: { borderColor: colors.mauve, backgroundColor: colors.mauve },
    thumb: {
      width: 20,
      height: 20,
      borderRadius: 10,
      backgroundColor: '#FFFFFF',
      boxShadow: [{ offsetX: 0, offsetY: 1, blurRadius: 3, color: '#3021334D' }],
    },
  });
