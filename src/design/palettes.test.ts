/*
 * Checks that the palettes are interchangeable, that unknown ids fall back to a known scheme, and
 * that the accent color keeps enough contrast. The palette tests walk `colorSchemeIds`, so a new
 * scheme is covered without changing them. `luminance` serves the contrast test, which compares
 * the result of `getReadableColor` with three backgrounds of each palette.
 */
import {
  colorSchemeIds,
  colorSchemes,
  getReadableColor,
  mobileThemeColors,
  paperDark,
  paperLight,
  resolveColorScheme,
} from './palettes';

test('all palettes define the same 40 colors', () => {
  const names = Object.keys(paperLight).sort();
  expect(names).toHaveLength(40);
  for (const id of colorSchemeIds) {
    for (const palette of [colorSchemes[id].light, colorSchemes[id].dark]) {
      expect(Object.keys(palette).sort()).toEqual(names);
      expect(Object.values(palette).filter((color) => !/^#[0-9A-F]{6}([0-9A-F]{2})?$/.test(color))).toEqual(
        [],
      );
    }
  }
});

// "Paper" shows that case matters, and "toString" is a name that plain objects inherit, so a
// lookup through the prototype would wrongly accept it.
test.each([
  ['ocean', 'ocean'],
  ['forest', 'paper'],
  ['Paper', 'paper'],
  ['toString', 'paper'],
  ['', 'paper'],
  [undefined, 'paper'],
])('the id "%s" selects the color scheme "%s"', (id, expected) =>
  expect(resolveColorScheme(id)).toBe(expected),
);

test('palettes include the colors that older screens use', () => {
  expect(mobileThemeColors(paperLight)).toMatchObject({
    paper: '#FFFFFF',
    coral: '#FBEBDD',
    pocketCoral: '#FFB4A2',
  });
  expect(mobileThemeColors(paperDark)).toMatchObject({ paper: '#302732', ink: '#F7EEE7' });
});

/**
 * Slicing from 1, 3 and 5 skips the `#` and ignores an alpha part. `#FFFFFF` gives 1 and `#000000`
 * gives 0.
 */
const luminance = (color: string) => {
  const [red, green, blue] = [1, 3, 5].map((start) => {
    const channel = Number.parseInt(color.slice(start, start + 2), 16) / 255;
    return channel <= 0.04 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!;
};

test('the accent color is easy to read in every color scheme', () => {
  for (const id of colorSchemeIds) {
    for (const palette of [colorSchemes[id].light, colorSchemes[id].dark]) {
      for (const background of [palette.canvas, palette.surface, palette.elevated]) {
        // In the light Nomad palette this compares `#87613E` instead of the primary `#D4A373`,
        // which is too pale for a ratio of 4.5 on white.
        const luminances = [getReadableColor(palette.primary, palette), background].map(luminance);
        expect((Math.max(...luminances) + 0.05) / (Math.min(...luminances) + 0.05)).toBeGreaterThan(4.5);
      }
    }
  }
});
