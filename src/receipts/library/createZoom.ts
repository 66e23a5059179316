import { Animated, PanResponder, Platform } from 'react-native';

const largestScale = 4;
const doubleTapScale = 2.5;
const doubleTapMs = 280;
/** A photo that is hardly larger than its frame goes back into it. */
const snapBackScale = 1.02;

export const clampScale = (scale: number): number => Math.max(1, Math.min(largestScale, scale));

interface Point {
  x: number;
  y: number;
}
type Finger = { pageX: number; pageY: number };

const distanceOf = ([one, other]: readonly Finger[]): number =>
  one && other ? Math.hypot(one.pageX - other.pageX, one.pageY - other.pageY) : 0;

export type Zoom = ReturnType<typeof createZoom>;

/**
 * Pinching, dragging and double taps on a photo. What the fingers do goes straight into the animated values: nothing is
 * drawn anew while they move.
 */
export function createZoom(now = Date.now) {
  const animatedScale = new Animated.Value(1);
  const animatedOffset = new Animated.ValueXY({ x: 0, y: 0 });
  let scale = 1;
  let rest: Point = { x: 0, y: 0 };
  let pinch = { scale: 1, distance: 0 };
  let lastTap = 0;

  const useNativeDriver = Platform.OS !== 'web';
  const springScale = () => Animated.spring(animatedScale, { toValue: scale, useNativeDriver });
  const reset = () => {
    scale = 1;
    rest = { x: 0, y: 0 };
    Animated.parallel([
      springScale(),
      Animated.spring(animatedOffset, { toValue: rest, useNativeDriver }),
    ]).start();
  };

  /** From the first finger down to the last one up. `moved`: how far the fingers have come since then. */
  const gesture = {
    start(fingers: readonly Finger[]) {
      pinch = { scale, distance: distanceOf(fingers) };
      const isDoubleTap = fingers.length === 1 && now() - lastTap < doubleTapMs;
      lastTap = isDoubleTap ? 0 : now();
      if (!isDoubleTap) return;
      if (scale > 1) reset();
      else {
        scale = doubleTapScale;
        springScale().start();
      }
    },
    move(fingers: readonly Finger[], moved: Point) {
      const distance = distanceOf(fingers);
      if (distance > 0 && pinch.distance === 0) pinch = { scale, distance };
      else if (distance > 0) {
        scale = clampScale((pinch.scale * distance) / pinch.distance);
        animatedScale.setValue(scale);
      }
      if (scale > 1) animatedOffset.setValue({ x: rest.x + moved.x, y: rest.y + moved.y });
    },
    end(moved: Point) {
      if (scale <= snapBackScale) reset();
      else rest = { x: rest.x + moved.x, y: rest.y + moved.y };
    },
  };

  const { panHandlers } = PanResponder.create({
    onStartShouldSetPanResponder: () => true,
    onMoveShouldSetPanResponder: () => true,
    onPanResponderGrant: ({ nativeEvent }) => gesture.start(nativeEvent.touches),
    onPanResponderMove: ({ nativeEvent }, { dx, dy }) => gesture.move(nativeEvent.touches, { x: dx, y: dy }),
    onPanResponderRelease: (_event, { dx, dy }) => gesture.end({ x: dx, y: dy }),
    onPanResponderTerminate: (_event, { dx, dy }) => gesture.end({ x: dx, y: dy }),
  });

  return { scale: animatedScale, offset: animatedOffset, gesture, panHandlers, reset };
}
