import { Platform } from 'react-native';
import { createZoom } from './createZoom';

const finger = (pageX: number, pageY = 0) => ({ pageX, pageY });
const still = { x: 0, y: 0 };

/** Where the photo is once everything has come to rest. */
function play() {
  let time = 1000;
  const { gesture, scale, offset, reset } = createZoom(() => time);
  const shown = () => {
    jest.runAllTimers();
    return JSON.parse(JSON.stringify([scale, offset])) as [number, { x: number; y: number }];
  };
  return {
    reset,
    shown,
    tapAfter(milliseconds: number) {
      time += milliseconds;
      gesture.start([finger(0)]);
      gesture.end(still);
    },
    pinch(to: number, moved = still) {
      time += 1000;
      gesture.start([finger(0)]);
      gesture.move([finger(0), finger(100)], still);
      gesture.move([finger(0), finger(100 * to)], moved);
      gesture.end(moved);
    },
    drag(x: number, y: number) {
      time += 1000;
      gesture.start([finger(0)]);
      gesture.move([finger(x, y)], { x, y });
      gesture.end({ x, y });
    },
  };
}

beforeAll(() => {
  jest.useFakeTimers();
  // Node has no native driver to move the photo.
  jest.replaceProperty(Platform, 'OS', 'web');
});
afterAll(() => jest.useRealTimers());

test('two quick taps zoom in, and two more go back', () => {
  const { tapAfter, shown } = play();
  tapAfter(1000);
  tapAfter(280);
  expect(shown()[0]).toBe(1);
  tapAfter(279);
  expect(shown()[0]).toBe(2.5);
  tapAfter(100);
  expect(shown()[0]).toBe(2.5);
  tapAfter(100);
  expect(shown()[0]).toBe(1);
});

test('a pinch stays between the whole photo and four times its size', () => {
  const { pinch, drag, shown, reset } = play();
  drag(50, 0);
  pinch(0.5);
  pinch(1.01);
  expect(shown()).toEqual([1, still]);
  pinch(1.03);
  expect(shown()[0]).toBeCloseTo(1.03);
  pinch(9, { x: 10, y: 0 });
  drag(5, 7);
  expect(shown()).toEqual([4, { x: 15, y: 7 }]);
  reset();
  expect(shown()).toEqual([1, still]);
});
