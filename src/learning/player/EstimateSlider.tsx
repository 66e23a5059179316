import { useLayoutEffect, useMemo, useRef, useState } from 'react';
import { PanResponder, StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { figmaShadow } from '@/src/design/figmaShadow';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { coarseEstimateStep, snapEstimate } from '../estimates';
import { adjustable } from './adjustableProps';

interface EstimateSliderProps {
  value: number;
  min: number;
  max: number;
  step: number;
  /** Marked on the track once it may be known. */
  answer?: number;
  disabled?: boolean;
  format: (value: number) => string;
  label: string;
  minLabel?: string;
  maxLabel?: string;
  /** Gets every value that a finger passes, always one of the grid. */
  onChange: (value: number) => void;
}

const thumbSize = 28;
const markSize = 16;

/** Picks an amount on a grid. The value is the caller's to keep. */
export function EstimateSlider({
  value,
  min,
  max,
  step,
  answer,
  disabled = false,
  format,
  label,
  minLabel = format(min),
  maxLabel = format(max),
  onChange,
}: EstimateSliderProps) {
  const { styles } = useMobileStyles(makeStyles);
  const [width, setWidth] = useState(0);
  const pick = (next: number) => onChange(snapEstimate(next, min, max, step));
  const touch = useTouchAlong((x) => width > 0 && pick(min + (x / width) * (max - min)));

  const shareOf = (amount: number) =>
    max > min ? Math.min(1, Math.max(0, (amount - min) / (max - min))) : 0;
  /** Centred on the amount, and never over the ends of the track. */
  const leftOf = (amount: number, size: number) =>
    Math.max(0, Math.min(width - size, shareOf(amount) * width - size / 2));

  return (
    <View>
      <View
        accessible
        accessibilityRole="adjustable"
        accessibilityLabel={label}
        aria-disabled={disabled}
        aria-valuemin={min}
        aria-valuemax={max}
        aria-valuenow={value}
        aria-valuetext={format(value)}
        {...(!disabled && touch)}
        {...(!disabled &&
          adjustable((direction) => pick(value + direction * coarseEstimateStep(min, max, step))))}
        onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
        style={styles.area}
      >
        <View style={styles.track}>
          <View style={[styles.filled, { width: `${shareOf(value) * 100}%` }]} />
        </View>
        {answer !== undefined && max > min ? (
          <View style={[styles.mark, { left: leftOf(answer, markSize) }]} />
        ) : null}
        <View style={[styles.thumb, { left: leftOf(value, thumbSize) }]} />
      </View>
      <View style={styles.ends}>
        <TandryText style={styles.end}>{minLabel}</TandryText>
        <TandryText style={[styles.end, styles.right]}>{maxLabel}</TandryText>
      </View>
    </View>
  );
}

/** Tells where along a view the finger is, and doesn't let a scrolling page take it away. */
function useTouchAlong(report: (x: number) => void) {
  const latest = useRef(report);
  useLayoutEffect(() => {
    latest.current = report;
  });
  return useMemo(() => {
    let start = 0;
    return PanResponder.create({
      onStartShouldSetPanResponder: () => true,
      onMoveShouldSetPanResponder: () => true,
      onPanResponderTerminationRequest: () => false,
      onPanResponderGrant: ({ nativeEvent }) => {
        start = nativeEvent.locationX;
        latest.current(start);
      },
      onPanResponderMove: (_event, { dx }) => latest.current(start + dx),
    }).panHandlers;
  }, []);
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    area: { minHeight: 44, justifyContent: 'center', cursor: 'pointer', userSelect: 'none' },
    track: {
      height: 8,
      borderRadius: 4,
      overflow: 'hidden',
      backgroundColor: colors.selectedSurface,
      pointerEvents: 'none',
    },
    filled: { height: '100%', backgroundColor: colors.primary },
    mark: {
      position: 'absolute',
      width: markSize,
      height: markSize,
      borderRadius: markSize / 2,
      borderWidth: 2,
      borderColor: colors.paper,
      backgroundColor: colors.success,
      pointerEvents: 'none',
    },
    thumb: {
      position: 'absolute',
      width: thumbSize,
      height: thumbSize,
      borderRadius: thumbSize / 2,
      borderWidth: 3,
      borderColor: colors.paper,
      backgroundColor: colors.primary,
      pointerEvents: 'none',
      ...figmaShadow('stub'),
    },
    ends: { flexDirection: 'row', justifyContent: 'space-between', gap: 12 },
    end: { ...figmaType.bodySmall, flexShrink: 1, color: colors.muted },
    right: { textAlign: 'right' },
  });
