import { Animated, PanResponder, Platform } from 'react-native';

const maxScale = 4;
const doubleTapScale = 2.5;
const maxDoubleTapMs = 280;
/** If the zoom is smaller than this, the photo returns to its original size. */
const snapBackScale = 1.02;

export const clampScale = (scale: number): number => Math.max(1, Math.min(maxScale, scale));

interface Point {
  x: number;
  y: number;
}
type Finger = { pageX: number; pageY: number };

const getFingerDistance = ([one, other]: readonly Finger[]): number =>
  one && other ? Math.hypot(one.pageX - other.pageX, one.pageY - other.pageY) : 0;

export type Zoom = ReturnType<typeof createZoom>;

/** Handles pinching, dragging and double taps on a photo. */
export function createZoom(now = Date.now) {
  const animatedScale = new Animated.Value(1);
  const animatedOffset = new Animated.ValueXY({ x: 0, y: 0 });
  let scale = 1;
  let offsetBeforeGesture: Point = { x: 0, y: 0 };
  let pinchStart = { scale: 1, distance: 0 };
  let lastTapTimeMs = 0;

  const useNativeDriver = Platform.OS !== 'web';
  const createScaleAnimation = () => Animated.spring(animatedScale, { toValue: scale, useNativeDriver });
  const resetZoom = () => {
    scale = 1;
    offsetBeforeGesture = { x: 0, y: 0 };
    Animated.parallel([
      createScaleAnimation(),
      Animated.spring(animatedOffset, { toValue: offsetBeforeGesture, useNativeDriver }),
    ]).start();
  };

  /** These functions are called while the user touches the photo. */
  const gestureHandlers = {
    start(fingers: readonly Finger[]) {
      pinchStart = { scale, distance: getFingerDistance(fingers) };
      const isDoubleTap = fingers.length === 1 && now() - lastTapTimeMs < maxDoubleTapMs;
      lastTapTimeMs = isDoubleTap ? 0 : now();
      if (!isDoubleTap) return;
      if (scale > 1) resetZoom();
      else {
        scale = doubleTapScale;
        createScaleAnimation().start();
      }
    },
    move(fingers: readonly Finger[], moved: Point) {
      const fingerDistance = getFingerDistance(fingers);
      if (fingerDistance > 0 && pinchStart.distance === 0) pinchStart = { scale, distance: fingerDistance };
      else if (fingerDistance > 0) {
        scale = clampScale((pinchStart.scale * fingerDistance) / pinchStart.distance);
        animatedScale.setValue(scale);
      }
      if (scale > 1)
        animatedOffset.setValue({ x: offsetBeforeGesture.x + moved.x, y: offsetBeforeGesture.y + moved.y });
    },
    end(moved: Point) {
      if (scale <= snapBackScale) resetZoom();
      else offsetBeforeGesture = { x: offsetBeforeGesture.x + moved.x, y: offsetBeforeGesture.y + moved.y };
    },
  };

  const { panHandlers } = PanResponder.create({
    onStartShouldSetPanResponder: () => true,
    onMoveShouldSetPanResponder: () => true,
    onPanResponderGrant: ({ nativeEvent }) => gestureHandlers.start(nativeEvent.touches),
    onPanResponderMove: ({ nativeEvent }, { dx, dy }) =>
      gestureHandlers.move(nativeEvent.touches, { x: dx, y: dy }),
    onPanResponderRelease: (_event, { dx, dy }) => gestureHandlers.end({ x: dx, y: dy }),
    onPanResponderTerminate: (_event, { dx, dy }) => gestureHandlers.end({ x: dx, y: dy }),
  });

  return { scale: animatedScale, offset: animatedOffset, gestureHandlers, panHandlers, reset: resetZoom };
}
