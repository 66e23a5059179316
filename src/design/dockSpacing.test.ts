/*
 * Checks on which pages the bottom navigation appears and how much room it and the floating button
 * take at different font scales and insets.
 */
import { dockVisibleOn, screenBottomPadding } from './dockSpacing';
import { floatingActionBottom, floatingActionIconOnly } from './FloatingAction';

// A trailing slash is removed and an empty path counts as "/". Subpages such as "/accounts/1"
// don't match, because the whole path is compared.
test('shows the bottom navigation only on the main pages', () => {
  expect(['', '/', '/transactions/', '/budgets'].map(dockVisibleOn)).toEqual([true, true, true, true]);
  expect(['/transactions/new', '/accounts/1', '/bills'].map(dockVisibleOn)).toEqual([false, false, false]);
});

// The first row is 124 + 24 + 0.3 × 80 = 172. A font scale below 1 doesn't reduce the space.
test.each([
  ['/', 24, 1.3, 172],
  ['/', 24, 0.85, 148],
  ['/notifications', 0, 2, 24],
])('leaves enough space at the bottom of the page "%s"', (path, inset, fontScale, padding) =>
  expect(screenBottomPadding(path, inset, fontScale)).toBeCloseTo(padding),
);

test.each([
  [1, 0, 100],
  [1, 24, 112],
  [1.3, 0, 112],
  [1.1, 0, 100],
  [2, 20, 188],
])('places the floating button above the bottom navigation (font scale %f)', (fontScale, inset, bottom) =>
  expect(floatingActionBottom(fontScale, inset)).toBeCloseTo(bottom),
);

// At scale 1, the label still fits at 360 but not at 359.
test('hides the label of the floating button if there is not enough space', () => {
  expect(floatingActionIconOnly(false, 1, 360)).toBe(false);
  expect(floatingActionIconOnly(false, 1.5, 412)).toBe(true);
  expect(floatingActionIconOnly(false, 1, 359)).toBe(true);
  expect(floatingActionIconOnly(true, 1, 412)).toBe(true);
});
