import {
  colorSchemeIds,
  colorSchemes,
  mobileThemeColors,
  paperDark,
  paperLight,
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
