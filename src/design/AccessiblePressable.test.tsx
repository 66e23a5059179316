import { screen } from '@testing-library/react-native';
import { renderScreen } from '@/testing/renderScreen';
import { AccessiblePressable, type AccessiblePressableProps } from './AccessiblePressable';

const slop = (vertical: number, horizontal: number) => ({
  top: vertical,
  bottom: vertical,
  left: horizontal,
  right: horizontal,
});

test.each<[string, AccessiblePressableProps, unknown, object]>([
  ['an element without a size', {}, slop(4, 4), { minWidth: 48, minHeight: 48 }],
  [
    'an element with a small fixed size',
    { style: { width: 30, height: 40 } },
    slop(4, 9),
    { width: 30, height: 40 },
  ],
  ['an element with a small minimum height', { style: { minHeight: 44 } }, slop(4, 4), { minHeight: 44 }],
  [
    'an element with a small minimum width and height',
    { style: { minWidth: 32, minHeight: 26 } },
    slop(11, 8),
    { minHeight: 26 },
  ],
  ['an element with a minimum width of 0', { style: { minWidth: 0 } }, slop(4, 4), { minWidth: 0 }],
  ['an element with its own hitSlop', { hitSlop: 0, style: { height: 20 } }, 0, { height: 20 }],
  [
    'an element that shows overflowing content',
    { clipFeedback: false, style: { overflow: 'hidden' } },
    slop(4, 4),
    { overflow: 'visible' },
  ],
])('sets the style and the size of the touch target for %s', async (_name, props, hitSlop, style) => {
  await renderScreen(<AccessiblePressable {...props} />);
  const button = screen.getByRole('button');
  expect(button.props.hitSlop).toEqual(hitSlop);
  expect(button).toHaveStyle(style);
});

test('tells screen readers that a radio button is checked and disabled', async () => {
  await renderScreen(
    <AccessiblePressable accessibilityRole="radio" accessibilityState={{ checked: true }} disabled />,
  );
  expect(screen.getByRole('radio', { checked: true, disabled: true })).toBeTruthy();
});
