import { type DimensionValue, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';

interface SkeletonProps {
  width: DimensionValue;
  height: number;
  radius?: number;
  /** "onDark" is for dark backgrounds, such as the camera. */
  tone?: 'elevated' | 'onDark';
  style?: StyleProp<ViewStyle>;
}

/** A placeholder for content that is still loading. */
export function Skeleton({ width, height, radius = height / 2, tone = 'elevated', style }: SkeletonProps) {
  const { styles } = useMobileStyles(makeStyles);
  return <View aria-hidden style={[styles[tone], { width, height, borderRadius: radius }, style]} />;
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    elevated: { backgroundColor: colors.elevated, opacity: 0.7 },
    onDark: { backgroundColor: colors.onCamera, opacity: 0.22 },
  });
