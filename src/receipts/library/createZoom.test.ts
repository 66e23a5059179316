import { Platform } from 'react-native';
import { createZoom } from './createZoom';

const finger = (pageX: number, pageY = 0) => ({ pageX, pageY });
const still = { x: 0, y: 0 };

/** Simulates gestures on a photo. */
function createTestZoom() {
  let time = 1000;
  const { gestureHandlers, scale, offset, reset } = createZoom(() => time);
  const getPosition = () => {
    jest.runAllTimers();
    return JSON.parse(JSON.stringify([scale, offset])) as [number, { x: number; y: number }];
  };
  return {
    reset,
    getPosition,
    tapAfter(milliseconds: number) {
      time += milliseconds;
      gestureHandlers.start([finger(0)]);
      gestureHandlers.end(still);
    },
    pinch(to: number, moved = still) {
      time += 1000;
      gestureHandlers.start([finger(0)]);
      gestureHandlers.move([finger(0), finger(100)], still);
      gestureHandlers.move([finger(0), finger(100 * to)], moved);
      gestureHandlers.end(moved);
    },
    drag(x: number, y: number) {
      time += 1000;
      gestureHandlers.start([finger(0)]);
      gestureHandlers.move([finger(x, y)], { x, y });
      gestureHandlers.end({ x, y });
    },
  };
}

beforeAll(() => {
  jest.useFakeTimers();
  // The tests can only run the animations of the web version.
  jest.replaceProperty(Platform, 'OS', 'web');
});
afterAll(() => jest.useRealTimers());

test('zooms in or out with a double tap', () => {
  const { tapAfter, getPosition } = createTestZoom();
  tapAfter(1000);
  tapAfter(280);
  expect(getPosition()[0]).toBe(1);
  tapAfter(279);
  expect(getPosition()[0]).toBe(2.5);
  tapAfter(100);
  expect(getPosition()[0]).toBe(2.5);
  tapAfter(100);
  expect(getPosition()[0]).toBe(1);
});

test('limits the zoom to four times the original size', () => {
  const { pinch, drag, getPosition, reset } = createTestZoom();
  drag(50, 0);
  pinch(0.5);
  pinch(1.01);
  expect(getPosition()).toEqual([1, still]);
  pinch(1.03);
  expect(getPosition()[0]).toBeCloseTo(1.03);
  pinch(9, { x: 10, y: 0 });
  drag(5, 7);
  expect(getPosition()).toEqual([4, { x: 15, y: 7 }]);
  reset();
  expect(getPosition()).toEqual([1, still]);
});
