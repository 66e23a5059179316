/*
 * Checks which picture a category gets from its icon and name, and which glyph and color follow
 * from that picture. Many rows contain several keywords and so depend on the order of the keyword
 * list.
 */
import { categoryArt, categoryTile } from './categoryTile';
import { paperLight } from './palettes';

// "Đi chợ" contains the pet keyword "cho", but "di cho" belongs to groceries, which come earlier.
// "Beauty" is not transport, because "be" must be a whole word there.
test.each([
  ['food', 'Ăn uống', 'food'],
  [null, 'Chợ', 'pet'],
  [null, 'Đi chợ', 'groceries'],
  [null, 'ĐI CHỢ'.normalize('NFD'), 'groceries'],
  [null, 'Income', 'food'],
  [null, 'Xe Be', 'transport'],
  [null, 'Beauty', 'beauty'],
  ['car-outline', 'Taxi', 'transport'],
  ['car-outline', 'Lương', 'salary'],
  [null, 'Nha khoa', 'health'],
  [null, 'Du lịch', 'leisure'],
  [null, 'Âm nhạc', 'home'],
  ['music', 'Hát', 'music'],
  ['gift', 'Cho mẹ', 'gift'],
  ['shopping', 'Xăng xe', 'transport'],
  [null, 'Gaming', 'leisure'],
  [null, 'Linh tinh', 'shopping'],
  [undefined, undefined, 'shopping'],
] as const)('chooses a picture for a category with the icon %s and the name %s', (icon, name, art) => {
  expect(categoryArt(icon, name)).toBe(art);
});

test('uses the category’s own color for expense categories', () => {
  // The name selects the food glyph, and the income flag replaces its coral with mint.
  expect(categoryTile(null, 'Income', true, paperLight)).toEqual({
    name: 'silverware-fork-knife',
    color: paperLight.pocketMint,
  });
  expect(categoryTile(null, 'Xe Be', false, paperLight)).toEqual({
    name: 'car-outline',
    color: paperLight.pocketBlue,
  });
});
