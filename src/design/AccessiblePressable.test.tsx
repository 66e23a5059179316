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
  ['grows to 48', {}, slop(4, 4), { minWidth: 48, minHeight: 48 }],
  [
    'keeps a small fixed size and reaches 48 by touch',
    { style: { width: 30, height: 40 } },
    slop(4, 9),
    { width: 30, height: 40 },
  ],
  ['lets a row be lower', { style: { minHeight: 44 } }, slop(4, 4), { minHeight: 44 }],
  ['counts the least size', { style: { minWidth: 32, minHeight: 26 } }, slop(11, 8), { minHeight: 26 }],
  ['lets a column shrink', { style: { minWidth: 0 } }, slop(4, 4), { minWidth: 0 }],
  ['leaves a given touch margin alone', { hitSlop: 0, style: { height: 20 } }, 0, { height: 20 }],
  [
    'may overflow',
    { clipFeedback: false, style: { overflow: 'hidden' } },
    slop(4, 4),
    { overflow: 'visible' },
  ],
])('%s', async (_name, props, hitSlop, style) => {
  await renderScreen(<AccessiblePressable {...props} />);
  const button = screen.getByRole('button');
  expect(button.props.hitSlop).toEqual(hitSlop);
  expect(button).toHaveStyle(style);
});

test('says whether it can be pressed, beside what its caller says', async () => {
  await renderScreen(
    <AccessiblePressable accessibilityRole="radio" accessibilityState={{ checked: true }} disabled />,
  );
  expect(screen.getByRole('radio', { checked: true, disabled: true })).toBeTruthy();
});
