import {
  colorSchemeIds,
  colorSchemes,
  mobileThemeColors,
  paperDark,
  paperLight,
  readableColor,
  resolveColorScheme,
} from './palettes';

test('every palette paints the same 40 things', () => {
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

test.each([
  ['ocean', 'ocean'],
  ['forest', 'paper'],
  ['Paper', 'paper'],
  ['toString', 'paper'],
  ['', 'paper'],
  [undefined, 'paper'],
])('the scheme %s is drawn as %s', (id, drawn) => expect(resolveColorScheme(id)).toBe(drawn));

test('the older names point to the same palette', () => {
  expect(mobileThemeColors(paperLight)).toMatchObject({
    paper: '#FFFFFF',
    coral: '#FBEBDD',
    pocketCoral: '#FFB4A2',
  });
  expect(mobileThemeColors(paperDark)).toMatchObject({ paper: '#302732', ink: '#F7EEE7' });
});

const lightness = (color: string) => {
  const [red, green, blue] = [1, 3, 5].map((at) => {
    const part = Number.parseInt(color.slice(at, at + 2), 16) / 255;
    return part <= 0.04 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!;
};

test('the accent can be read on the paper of every scheme', () => {
  for (const id of colorSchemeIds) {
    for (const palette of [colorSchemes[id].light, colorSchemes[id].dark]) {
      for (const ground of [palette.canvas, palette.surface, palette.elevated]) {
        const two = [readableColor(palette.primary, palette), ground].map(lightness);
        expect((Math.max(...two) + 0.05) / (Math.min(...two) + 0.05)).toBeGreaterThan(4.5);
      }
    }
  }
});
