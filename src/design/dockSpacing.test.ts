import { dockVisibleOn, screenBottomPadding } from './dockSpacing';
import { floatingActionBottom, floatingActionIconOnly } from './FloatingAction';

test('the dock floats over six pages', () => {
  expect(['', '/', '/transactions/', '/budgets'].map(dockVisibleOn)).toEqual([true, true, true, true]);
  expect(['/transactions/new', '/accounts/1', '/bills'].map(dockVisibleOn)).toEqual([false, false, false]);
});

test.each([
  ['/', 24, 1.3, 172],
  ['/', 24, 0.85, 148],
  ['/notifications', 0, 2, 24],
])('%s with an inset of %i and text at %f keeps %i free', (path, inset, fontScale, room) =>
  expect(screenBottomPadding(path, inset, fontScale)).toBeCloseTo(room),
);

test.each([
  [1, 0, 100],
  [1, 24, 112],
  [1.3, 0, 112],
  [1.1, 0, 100],
  [2, 20, 188],
])('with text at %f and an inset of %i the floating action is %i up', (fontScale, inset, bottom) =>
  expect(floatingActionBottom(fontScale, inset)).toBeCloseTo(bottom),
);

test('the floating action drops its label where that has no room', () => {
  expect(floatingActionIconOnly(false, 1, 360)).toBe(false);
  expect(floatingActionIconOnly(false, 1.5, 412)).toBe(true);
  expect(floatingActionIconOnly(false, 1, 359)).toBe(true);
  expect(floatingActionIconOnly(true, 1, 412)).toBe(true);
});
