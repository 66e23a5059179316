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
  ['no size', {}, slop(4, 4), { minWidth: 48, minHeight: 48 }],
  ['a small size', { style: { width: 30, height: 40 } }, slop(4, 9), { width: 30, height: 40 }],
  ['a small minimum height', { style: { minHeight: 44 } }, slop(4, 4), { minHeight: 44 }],
  ['a small minimum size', { style: { minWidth: 32, minHeight: 26 } }, slop(11, 8), { minHeight: 26 }],
  ['a minimum width of 0', { style: { minWidth: 0 } }, slop(4, 4), { minWidth: 0 }],
  ['its own touch area', { hitSlop: 0, style: { height: 20 } }, 0, { height: 20 }],
  [
    'overflowing content',
    { clipFeedback: false, style: { overflow: 'hidden' } },
    slop(4, 4),
    { overflow: 'visible' },
  ],
])('makes the touch area of a button large enough: %s', async (_name, props, hitSlop, style) => {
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
