/*
 * Converts touches and screen reader actions into amounts between min and max, and draws the
 * track, thumb and answer marker from the value it gets back. A drag gives a horizontal position,
 * which is scaled by the measured width, snapped and sent to onChange. The parent must pass the
 * new value back, or the thumb stays where it was. One gesture handler lives as long as the
 * component, so a drag survives the renders that it causes.
 */
import { useLayoutEffect, useMemo, useRef, useState } from 'react';
import { PanResponder, StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { figmaShadow } from '@/src/design/figmaShadow';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { coarseEstimateStep, snapEstimate } from '../estimates';
import { getAdjustableProps } from './adjustableProps';

interface EstimateSliderProps {
  value: number;
  min: number;
  max: number;
  step: number;
  /** The correct amount. Undefined until the user has answered. */
  answer?: number;
  disabled?: boolean;
  format: (value: number) => string;
  label: string;
  minLabel?: string;
  maxLabel?: string;
  /** Called with each new value while the user drags the slider. */
  onChange: (value: number) => void;
}

/**
 * The offset calculation and the styles share these sizes. On a slider 300 wide, the left edge of
 * the thumb stays between 0 and 272, so it never sticks out at either end.
 */
const thumbSize = 28;
const markerSize = 16;

/** A slider for an amount of money. The parent component stores the value. */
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
  // Stays 0 until the first layout; touches before then are ignored.
  const [width, setWidth] = useState(0);
  // Both dragging and screen reader steps go through here, so onChange receives snapped amounts.
  const selectValue = (next: number) => onChange(snapEstimate(next, min, max, step));
  // With a width of 300 and a range from 0 to 100, x = 150 gives 50 before snapping. The width
  // check avoids a division by zero.
  const touchHandlers = useHorizontalDrag((x) => width > 0 && selectValue(min + (x / width) * (max - min)));

  // Clamps to 0–1, so an amount outside the range is drawn at the nearest end. A range without
  // extent gives 0 instead of dividing by zero.
  const getTrackFraction = (amount: number) =>
    max > min ? Math.min(1, Math.max(0, (amount - min) / (max - min))) : 0;
  /** Returns the left position of a marker in pixels. The marker stays inside the slider. */
  const getMarkerLeftOffset = (amount: number, size: number) =>
    Math.max(0, Math.min(width - size, getTrackFraction(amount) * width - size / 2));

  // When disabled, the spreads receive false and add nothing, so neither touch handlers nor screen
  // reader actions are attached.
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
        {...(!disabled && touchHandlers)}
        {...(!disabled &&
          getAdjustableProps((direction) =>
            selectValue(value + direction * coarseEstimateStep(min, max, step)),
          ))}
        onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
        style={styles.touchArea}
      >
        <View style={styles.track}>
          <View style={[styles.filled, { width: `${getTrackFraction(value) * 100}%` }]} />
        </View>
        {answer !== undefined && max > min ? (
          <View style={[styles.answerMarker, { left: getMarkerLeftOffset(answer, markerSize) }]} />
        ) : null}
        <View style={[styles.thumb, { left: getMarkerLeftOffset(value, thumbSize) }]} />
      </View>
      <View style={styles.limits}>
        <TandryText style={styles.limit}>{minLabel}</TandryText>
        <TandryText style={[styles.limit, styles.alignRight]}>{maxLabel}</TandryText>
      </View>
    </View>
  );
}

/** Calls `onDrag` with the finger's horizontal position while the user drags. */
function useHorizontalDrag(onDrag: (x: number) => void) {
  // Holds the newest callback, because the gesture handler below is created once and would
  // otherwise keep using the width and limits of the first render.
  const latestOnDrag = useRef(onDrag);
  // Has no dependency list on purpose: it must run after each render to keep the ref current.
  useLayoutEffect(() => {
    latestOnDrag.current = onDrag;
  });
  // The empty dependency list keeps one responder and one dragStartX for the component's lifetime.
  // Each onChange can render the parent again, and a new responder in the middle of a drag would
  // lose the start position.
  return useMemo(() => {
    let dragStartX = 0;
    return PanResponder.create({
      onStartShouldSetPanResponder: () => true,
      onMoveShouldSetPanResponder: () => true,
      // Refuses to hand the gesture over, for example to a surrounding scroll view, while the user
      // is dragging.
      onPanResponderTerminationRequest: () => false,
      onPanResponderGrant: ({ nativeEvent }) => {
        // locationX is relative to the touched element. The track, thumb and marker have
        // pointerEvents set to none, so the position is measured from the touch area and not from
        // one of them.
        dragStartX = nativeEvent.locationX;
        latestOnDrag.current(dragStartX);
      },
      // dx is the distance since the drag began, not since the last event, so it is added to the
      // start: 40 and a dx of 25 give 65. The result can lie outside the slider and relies on
      // snapEstimate to bring it into range.
      onPanResponderMove: (_event, { dx }) => latestOnDrag.current(dragStartX + dx),
    }).panHandlers;
  }, []);
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    touchArea: { minHeight: 44, justifyContent: 'center', cursor: 'pointer', userSelect: 'none' },
    track: {
      height: 8,
      borderRadius: 4,
      overflow: 'hidden',
      backgroundColor: colors.selectedSurface,
      pointerEvents: 'none',
    },
    filled: { height: '100%', backgroundColor: colors.primary },
    answerMarker: {
      position: 'absolute',
      width: markerSize,
      height: markerSize,
      borderRadius: markerSize / 2,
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
    limits: { flexDirection: 'row', justifyContent: 'space-between', gap: 12 },
    limit: { ...figmaType.bodySmall, flexShrink: 1, color: colors.muted },
    alignRight: { textAlign: 'right' },
  });
