/*
 * Checks the font rules on two levels: first `paperTextStyle` as a plain function, then
 * `TandryText` rendered on a screen. The rendering tests replace the system font scale before they
 * render, because the component reads it while rendering, and they restore it at the end. The last
 * test covers nested texts, which take another path and get no font style of their own.
 */
import { screen } from '@testing-library/react-native';
import { PixelRatio, type TextStyle } from 'react-native';
import { renderScreen } from '@/testing/renderScreen';
import { paperTextStyle } from './paperTextStyle';
import { TandryText } from './TandryText';

const balance = 'Số dư';
const amount = '85.000 ₫';

const nunito = (fontWeight: string, fontSize: number, lineHeight: number) => ({
  fontFamily: 'TandryNunito',
  fontWeight,
  fontSize,
  lineHeight,
});

// Weights are mapped to the ones in use, so 500 becomes 600 and 900 becomes 800. A missing size
// falls back to 15 with line height 22. A monospace text gets a size and line height but no font
// family or weight.
test.each<[TextStyle, object]>([
  [{}, nunito('400', 15, 22)],
  [{ fontWeight: 'bold', fontSize: 24 }, nunito('700', 24, 32)],
  [{ fontWeight: '500', fontSize: 16 }, nunito('600', 16, 24)],
  [{ fontWeight: '900', fontSize: 10 }, nunito('800', 10, 15)],
  [{ fontWeight: 'normal', fontSize: 34, lineHeight: 42 }, nunito('400', 34, 42)],
  [{ fontFamily: 'TandryDisplay' }, nunito('400', 15, 22)],
  [
    { fontFamily: 'monospace', fontWeight: '700' },
    { fontSize: 15, lineHeight: 22 },
  ],
])('selects the right font for the text style %j', (style, expected) =>
  expect(paperTextStyle(style, true)).toEqual(expected),
);

test('uses the system font while the app’s fonts are loading', () => {
  expect(paperTextStyle({ fontWeight: '800', fontSize: 14 }, false)).toEqual({
    fontSize: 14,
    lineHeight: 21,
  });
});

// Scales below 1 are divided out: 14 / 0.5 = 28 and 21 / 0.5 = 42. A scale of 1.3 is capped at 1,
// so 14 and 21 stay as they are.
test.each([
  [0.5, 28, 42],
  [1.3, 14, 21],
])('adapts the font size to the system settings (font scale %f)', async (scale, fontSize, lineHeight) => {
  const fontScale = jest.spyOn(PixelRatio, 'getFontScale').mockReturnValue(scale);
  await renderScreen(<TandryText style={{ fontSize: 14 }}>{balance}</TandryText>);
  expect(screen.getByText(balance)).toHaveStyle({ fontSize, lineHeight });
  fontScale.mockRestore();
});

// At scale 2 the text counts as large and the limit becomes 3 * 1 = 3. At 1.3 it doesn't, and a
// text that shrinks to fit keeps its limit.
test.each([
  [1.3, 1, { numberOfLines: 1 }],
  [2, 3, { numberOfLines: 1 }],
  [2, 1, { numberOfLines: 1, adjustsFontSizeToFit: true }],
])('limits the number of lines of a text (font scale %f)', async (scale, lines, props) => {
  const fontScale = jest.spyOn(PixelRatio, 'getFontScale').mockReturnValue(scale);
  await renderScreen(<TandryText {...props}>{balance}</TandryText>);
  expect(screen.getByText(balance).props.numberOfLines).toBe(lines);
  fontScale.mockRestore();
});

test('a text inside another text keeps the outer style', async () => {
  await renderScreen(
    <TandryText>
      {balance}
      <TandryText style={{ color: 'red' }}>{amount}</TandryText>
    </TandryText>,
  );
  // The style arrives without the base or font styles. A replaced color would turn it into an
  // array.
  expect(screen.getByText(amount).props.style).toEqual({ color: 'red' });
});
