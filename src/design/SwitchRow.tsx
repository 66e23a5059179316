import { type ComponentProps, useEffect, useState } from 'react';
import { Animated, Platform, StyleSheet, View } from 'react-native';
import { AccessiblePressable } from './AccessiblePressable';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';
import { FieldRow } from './settingsComponents';

interface SwitchRowProps extends Pick<ComponentProps<typeof FieldRow>, 'icon' | 'title' | 'meta'> {
  accessibilityLabel: string;
  value: boolean;
  onValueChange: (value: boolean) => void;
  disabled?: boolean;
}

/** A setting that is on or off. A tap anywhere on the row turns it: the switch alone is small for a thumb. */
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
      <FieldRow {...row} trailing={<Switch on={value} />} />
    </AccessiblePressable>
  );
}

const travel = 20;

/** The switch alone, for a row that says itself what it is. */
export function Switch({ on }: { on: boolean }) {
  const { styles } = useMobileStyles(makeStyles);
  const place = on ? travel : 0;
  const [offset] = useState(() => new Animated.Value(place));
  useEffect(() => {
    Animated.timing(offset, {
      toValue: place,
      duration: 120,
      useNativeDriver: Platform.OS !== 'web',
    }).start();
  }, [offset, place]);
  return (
    <View style={[styles.track, on && styles.trackOn]}>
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
